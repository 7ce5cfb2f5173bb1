/** The built-in merchants and categories, for the page's views. */

export { CATEGORIES, MERCHANTS, matchMerchant } from "@quibra/sieve";

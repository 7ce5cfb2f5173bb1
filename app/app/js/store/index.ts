/** The public operations of the store modules, gathered for the facade. */

export { _resetDB, getDB } from "./connection.ts";

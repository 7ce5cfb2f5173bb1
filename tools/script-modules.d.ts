/** A module as the text of one expression; see tools/vite/page-script.ts. */
declare module "*?script" {
  const expression: string;
  export default expression;
}

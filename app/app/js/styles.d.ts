/** A widget's style sheet as text, for `addStyleOnce`. */
declare module "*.css?inline" {
  const css: string;
  export default css;
}

/** A sheet that is imported for the page to have it. */
declare module "*.css" {}

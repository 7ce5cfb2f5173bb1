export { registerFacade } from "./registry.ts";

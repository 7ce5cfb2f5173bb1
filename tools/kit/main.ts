/*
 * Mounts the kit on the body, after page-look has run.
 */
import "./page-look.ts";
import { mountKit } from "./kit-page.ts";

mountKit(document.body);

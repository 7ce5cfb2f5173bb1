/** Gives a page what both front ends give the widgets: the shared sheets, a theme and the icons. */

import "../../app/app/css/01-reset.css";
import "../../app/app/css/02-tokens.css";
import "../../app/app/css/03-controls.css";
import "../../app/app/css/04-menu-check.css";
import "../../app/app/css/05-icon-btn.css";
import "../../app/app/css/06-search-input.css";
import "../../app/app/css/07-adaptive-toolbar.css";
import "../../app/app/css/08-tooltip.css";
import "../../app/app/css/themes.css";
import "../../app/app/icon-set.ts";

document.body.classList.add("theme-quib-default");

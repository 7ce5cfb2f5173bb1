/** The entry page imports this first, so that whatever fails afterwards leaves a log entry. */

import { startLogCapture } from "#js/logging/capture.ts";

startLogCapture();

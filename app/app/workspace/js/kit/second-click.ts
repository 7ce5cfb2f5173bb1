const CLICKS = ["mousedown", "click", "dblclick"] as const;

/**
 * Call this when a press changes what lies under the pointer, as one that opens or closes a dialog
 * does. The second half of a double click is then dropped. It would press whatever is there now.
 */
export function dropSecondClick(): void {
  for (const type of CLICKS) addEventListener(type, dropIfSecond, true);
}

function dropIfSecond(event: MouseEvent): void {
  if (event.detail > 1) {
    event.preventDefault();
    event.stopImmediatePropagation();
  } else for (const type of CLICKS) removeEventListener(type, dropIfSecond, true);
}

/** Keeps the browser's own context menu to where it offers editing: text fields and selected text. */

/** On other inputs, such as dates and checkboxes, the browser shows its menu for the whole page. */
const TEXT_TYPES = ["text", "search", "email", "url", "tel", "password", "number"];

/** `dialogs` lie in a closed shadow tree, whose elements a listener on the window cannot see. */
export function limitContextMenu(...dialogs: HTMLElement[]): void {
  const limit = (event: MouseEvent) => {
    const [target] = event.composedPath();
    if (!isTextField(target) && !isOnSelection(event)) event.preventDefault();
  };
  window.addEventListener("contextmenu", limit);
  for (const dialog of dialogs) {
    dialog.addEventListener("contextmenu", (event) => {
      event.stopPropagation();
      limit(event);
    });
  }
}

function isTextField(target: EventTarget | undefined): boolean {
  if (!(target instanceof HTMLElement)) return false;
  if (target instanceof HTMLInputElement && !TEXT_TYPES.includes(target.type)) return false;
  if (target.matches(":read-write")) return true;
  // A read-only field has a menu of its own only while some of its text is selected.
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
  return isField && target.selectionStart !== target.selectionEnd;
}

/** A selection elsewhere does not count, because the browser would show its menu for the page. */
function isOnSelection({ clientX: x, clientY: y }: MouseEvent): boolean {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return false;
  return [...selection.getRangeAt(0).getClientRects()].some(
    // The event's coordinates are rounded down to whole pixels.
    ({ left, right, top, bottom }) => x > left - 1 && x <= right && y > top - 1 && y <= bottom,
  );
}

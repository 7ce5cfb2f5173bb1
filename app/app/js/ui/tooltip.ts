/** The page's shared tooltip. Until it exists, the browser's own shows an element's title. */

export function initTooltips(): void {}

import { h, setChildren } from "#js/lib/dom.ts";

/** Fills a select with the values. Its first option, which has the value "", stands for none. */
export function offer(
  select: HTMLSelectElement,
  none: string,
  values: readonly string[],
  chosen: string | null = null,
): void {
  const options = values.map((value) => h("option", { value }, value));
  setChildren(select, h("option", { value: "" }, none), ...options);
  select.value = chosen ?? "";
}

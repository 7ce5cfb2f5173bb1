/** What reading one cell gives: the value, or why there is none, with the text that was read. */
export type FieldResult<Value> =
  { ok: Value; error?: undefined } | { ok?: undefined; error: FieldError; raw: string };

export type FieldError =
  | "empty"
  | "empty_after_strip"
  | "not_a_number"
  | "no_match"
  | "bad_month"
  | "bad_day"
  | "bad_year"
  | "unknown_format"
  | "no_amount";

export function unreadable(error: FieldError, input: unknown): FieldResult<never> {
  return { error, raw: typeof input === "string" ? input : String(input ?? "") };
}

/** The file is no statement that can be read; the message is for the user. */
export class StatementError extends Error {
  override name = "StatementError";
}

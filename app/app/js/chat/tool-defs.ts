/** What the model is told about the tools. The texts and the order of keys are wire format. */

export const TOOL_DEFS = [
  {
    name: "getMonthlyTotals",
    description:
      "Return spend / income / cash-flow totals per month for a date range, optionally filtered by category.",
    input_schema: {
      type: "object",
      properties: {
        from: { type: "string", description: "Start month YYYY-MM (inclusive)" },
        to: { type: "string", description: "End month YYYY-MM (inclusive)" },
        cat: { type: "string", description: "Optional category filter" },
      },
      required: ["from", "to"],
    },
  },
  {
    name: "findTransactions",
    description:
      "Find transactions matching structured predicates. Returns raw rows ONLY when the active thread has consented to raw_lines context.",
    input_schema: {
      type: "object",
      properties: {
        predicates: {
          type: "array",
          items: {
            type: "object",
            properties: { dim: { type: "string" }, op: { type: "string" }, value: {} },
            required: ["dim", "op"],
          },
        },
        limit: { type: "number", description: "Max rows; default 50, max 200" },
      },
      required: ["predicates"],
    },
  },
  {
    name: "getCategoryBreakdown",
    description: "Aggregate spend by category for a period.",
    input_schema: {
      type: "object",
      properties: {
        from: { type: "string", description: "Start date YYYY-MM-DD" },
        to: { type: "string", description: "End date YYYY-MM-DD" },
      },
      required: ["from", "to"],
    },
  },
  {
    name: "getRecurringSubscriptions",
    description: "List active recurring subscriptions detected from the user history.",
    input_schema: {
      type: "object",
      properties: { min_amount: { type: "number" } },
    },
  },
] as const;

/**
 * The union of the `name` values above, so a tool added to or renamed in TOOL_DEFS changes this
 * type without a second list to keep in step. It rests on the `as const`: without it `name` would
 * widen to `string`, and a misspelt tool name would pass the type check. `[number]` takes the type
 * of an element of the tuple, and `["name"]` then gives "getMonthlyTotals" | "findTransactions"
 * and so on. The type is gone at run time, so a name received as plain text still has to be
 * compared with the list before it can count as a ToolName.
 */
export type ToolName = (typeof TOOL_DEFS)[number]["name"];

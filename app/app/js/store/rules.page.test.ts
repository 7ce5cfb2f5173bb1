/*
 * Puts three rules through deletes and an update and checks that the rest still come back by
 * ascending id, with the fields that `addRule` fills in.
 */
import { expect, test } from "vitest";
import { addRule, deleteRule, getRules, updateRule } from "./rules.ts";

test("rules keep their order through edits and removals", async () => {
  const labels = { cat: "Pets", sub: "Vet" };
  const ids: number[] = [];
  for (const pattern of ["C", "B", "A"]) {
    const rule = { pattern, ...labels, createdAt: "given" };
    ids.push(await addRule(rule));
  }
  expect(ids).toEqual([1, 2, 3]);
  await deleteRule(2);
  // Deleting an id that is already gone resolves quietly, whereas updating it rejects.
  await deleteRule(2);
  await updateRule(1, { tags: ["dog"] });
  await expect(updateRule(2, { cat: "Dining" })).rejects.toThrow(new Error("Rule 2 not found"));
  const createdAt = expect.stringMatching(/^\d{4}-.*Z$/);
  expect(await getRules()).toEqual([
    { id: 1, pattern: "C", ...labels, tags: ["dog"], createdAt },
    { id: 3, pattern: "A", ...labels, tags: [], createdAt },
  ]);
});

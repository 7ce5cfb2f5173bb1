/*
 * Pins the exact markup that renderMarkdown returns for small sources, one table row per group of
 * rules.
 */
import { expect, test } from "vitest";
import { renderMarkdown } from "./help-markdown.ts";

// Each row is a source and its markup. In the second, the blank line closes the first bullet list,
// so "- d" opens another instead of joining b and c.
test.each([
  ["# a\n## b\n### c\n#### d", "<h2>a</h2><h2>b</h2><h3>c</h3><p>#### d</p>"],
  ["1. a\n- b\n* c\n\n- d", "<ol><li>a</li></ol><ul><li>b</li><li>c</li></ul><ul><li>d</li></ul>"],
  ["- a\n  - b\n-c", "<ul><li>a</li></ul><p>  - b</p><p>-c</p>"],
  ["- a\n```js\n**b**\n```", "<ul><li>a</li></ul><p><strong>b</strong></p>"],
  ["| a | *b* |\n \nc", '<p class="faq-table-row">| a | <em>b</em> |</p><p>c</p>'],
  ["`**a**` **b** c*d", "<p><code><strong>a</strong></code> <strong>b</strong> c*d</p>"],
  [
    '[a](https://b.example/?c&"d) [e](http://f.example) [g](javascript:h)',
    '<p><a href="https://b.example/?c&amp;&quot;d" target="_blank" rel="noopener">a</a> e g</p>',
  ],
  ["<img src=x> **<b>**", "<p>&lt;img src=x&gt; <strong>&lt;b&gt;</strong></p>"],
])("renders %j", (source, html) => {
  expect(renderMarkdown(source)).toBe(html);
});

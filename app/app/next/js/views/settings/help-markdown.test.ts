/*
 * Compares the renderer's output with exact markup, one source text per case. The cases also fix
 * what stays plain text, such as "#### d", single asterisks and links, and that a code block left
 * open is closed at the end.
 */
import { expect, test } from "vitest";
import { renderMarkdown } from "./help-markdown.ts";

test.each([
  ["# a\n## b\n### c\n#### d", "<h2>a</h2><h3>b</h3><h4>c</h4><p>#### d</p>"],
  ["#tag\n---\n\n \n| a |", "<p>#tag</p><p>---</p><p>| a |</p>"],
  ["- a\n  * b\n1. c", "<ul><li>a</li><li>b</li><li>c</li></ul>"],
  ["12. a\n- b\n\n- c\n# d", "<ol><li>a</li><li>b</li></ol><ul><li>c</li></ul><h2>d</h2>"],
  ["**a** `b` *c* [d](e)", "<p><strong>a</strong> <code>b</code> *c* [d](e)</p>"],
  ["<img src=x> **<b>**", "<p>&lt;img src=x&gt; <strong>&lt;b&gt;</strong></p>"],
  ["```js\n# **a** <\n```\nb", "<pre><code># **a** &lt;\n</code></pre><p>b</p>"],
  ["- a\n```\nb", "<ul><li>a</li><pre><code>b\n</code></pre></ul>"],
])("renders %j", (source, html) => {
  expect(renderMarkdown(source)).toBe(html);
});

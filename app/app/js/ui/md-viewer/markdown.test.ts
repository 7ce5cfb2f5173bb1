/*
 * Checks the HTML and the headings that `renderMarkdown` returns for small documents. Two tables
 * pair a source with its exact output: first for blocks, then for what stands inside one line,
 * where the test adds the surrounding paragraph. The remaining tests cover refused addresses,
 * heading ids, and large inputs that must finish in time.
 */
import { expect, test } from "vitest";
import { renderMarkdown } from "./markdown.ts";

const html = (md: string) => renderMarkdown(md).html;

// The first case shows that a lone carriage return counts as a line break: two in a row leave the
// blank line that ends the paragraph.
test.each([
  ["a\r\n b \r\rc", "<p>a b</p>\n<p>c</p>"],
  ["a\n## B*b*# \n####### c\n#d", '<p>a</p>\n<h2 id="bb">B<em>b</em></h2>\n<p>####### c #d</p>'],
  [
    "``` js\n <a>\n````\n```\nb",
    '<pre><code class="language-js"> &lt;a&gt;\n````</code></pre>\n<p>b</p>',
  ],
  ["```\n# open", "<pre><code># open</code></pre>"],
  ["* * *\n-_-", "<hr>\n<hr>"],
  ["> a\n  >b\nc", "<blockquote>a b</blockquote>\n<p>c</p>"],
  ["- a\n  - b\n- c", "<ul><li>a<ul><li>b</li></ul></li><li>c</li></ul>"],
  ["1. a\n\n- b\n# c\n\nd", "<ol><li>a</li><li>b # c</li></ol>\n<p>d</p>"],
  [
    "- a\n    - b\n  1. c\n\n- d",
    "<ul><li>a<ul><li>b</li></ul><ol><li>c</li></ol></li><li>d</li></ul>",
  ],
  ["  - a\n- b", "<ul><li>a</li></ul>\n<ul><li>b</li></ul>"],
  ["|a|\n|-|", "<p>|a| |-|</p>"],
  [
    "a|b\n|:-|-:|:-:|\n|1|2|3|4|\nend",
    '<table><thead><tr><th style="text-align:left">a</th><th style="text-align:right">b</th></tr></thead>' +
      '<tbody><tr><td style="text-align:left">1</td><td style="text-align:right">2</td>' +
      '<td style="text-align:center">3</td><td>4</td></tr></tbody></table>\n<p>end</p>',
  ],
])("the blocks of %j", (md, expected) => expect(html(md)).toBe(expected));

test.each([
  [
    "***a*** __b__ ~~c~~ d_e_f",
    "<em><strong>a</strong></em> <strong>b</strong> <del>c</del> d<em>e</em>f",
  ],
  ["**a `*[b](c)*` d** `", "<strong>a <code>*[b](c)*</code> d</strong> `"],
  ['[*a*](HTTP://x/a_b_c "t*i*\'")', '<a href="HTTP://x/a_b_c" title="t*i*&#39;"><em>a</em></a>'],
  ["[![_a_](i.png)](#top)", '<a href="#top"><img src="i.png" alt="_a_"></a>'],
  ["[a](x`y`z)", '<a href="x`y`z">a</a>'],
  ["[a] [b](c)", '[a] <a href="c">b</a>'],
  ['<img src=x onerror="y">&amp;', "&lt;img src=x onerror=&quot;y&quot;&gt;&amp;amp;"],
  ['![a"](b"onerror="c)', '<img src="b&quot;onerror=&quot;c" alt="a&quot;">'],
  ["`a` \uE0001\uE000", "<code>a</code> \uE0001\uE000"],
])("within the line %j", (md, expected) => expect(html(md)).toBe(`<p>${expected}</p>`));

test.each([
  "javascript:x",
  "JaVaScRiPt:x",
  "\u0001javascript:x",
  "a\u007Fb",
  "file:///x",
  "data:x",
])("the address %j makes neither a link nor an image", (address) => {
  // The same address is tried as a link and as an image. Both must come back as the text that was
  // written.
  const md = `[a](${address}) ![b](${address})`;
  expect(html(md)).toBe(`<p>${md}</p>`);
});

test("headings get ids of their own, and keep their text as it is written", () => {
  const { headings } = renderMarkdown(
    "# Intro\n# Intro-1\n## Intro\n# Intro\n# ?!\n### Ü *<b>*  & c",
  );
  // "Intro-1" has already taken the id that the second "Intro" would get, so that one moves on to
  // "intro-2". A heading whose characters are all dropped becomes "section".
  expect(headings.map(({ id }) => id)).toEqual([
    "intro",
    "intro-1",
    "intro-2",
    "intro-3",
    "section",
    "b-c",
  ]);
  expect(headings.at(-1)).toMatchObject({ level: 3, text: "Ü *<b>*  & c" });
});

// The long runs would expose matching that takes quadratic time. The 8000 items, each one space
// deeper, could overflow the stack if each opened a list of its own.
test.each([
  ["brackets", "![".repeat(200_000)],
  ["addresses without an end", "![a](".repeat(50_000)],
  ["ever deeper items", Array.from({ length: 8000 }, (_, n) => `${" ".repeat(n)}- a`).join("\n")],
])("a text of %s neither fails nor hangs", (_, md) => {
  const start = performance.now();
  renderMarkdown(md);
  expect(performance.now() - start).toBeLessThan(10_000);
});

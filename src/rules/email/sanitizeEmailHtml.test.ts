import { expect, test } from "vitest";
import { cleanStyle } from "./sanitizeEmailHtml";

test.each([
  ["color: #333; width: calc((100% - 2px) / 3); background: RGBA(0, 0, 0, 0.5)", true],
  ["background: url(x)", false],
  ["background-image: image-set('file://silk.example/a.png' 1x)", false],
  ["background-image: -webkit-image-set('file://silk.example/a.png' 1x)", false],
  ["background: u\\72l(file://silk.example/a.png)", false],
  ["color: rgb(0, 0, 0); background: var(--a, cross-fade('//silk.example/a.png', red))", false],
  ["width: expression (alert())", false],
])("the style %j is kept: %s", (style, stays) => {
  expect(cleanStyle(style)).toBe(stays ? style : undefined);
});

test("a style with a very long word is checked quickly", () => {
  expect(cleanStyle(`color: ${"a".repeat(400_000)}`)).toBeDefined();
});

/*
 * Replays a message that arrives one character at a time, and compares its separately parsed
 * sections with the whole text at every length.
 */
import { expect, test } from 'vitest';
import { markdownSectionsOf } from './markdown-sections';
import { parseMarkdown } from './parse-markdown';

const TEXT = `# 標題

1. 一

   接著一

2. 二

\`\`\`\`md
\`\`\`

還在程式碼裡
\`\`\`\`

\`\`\`行內\`\`\` 的字

| 甲 | 乙 |
| - | - |
| 1 | 2 |

> 引言

結尾
`;

test('while a text grows, its sections give the same result as the whole, and complete ones do not change', () => {
  let finished: string[] = [];
  for (let length = 0; length <= TEXT.length; length++) {
    const text = TEXT.slice(0, length);
    const sections = markdownSectionsOf(text, 1);
    expect(sections.map((section) => parseMarkdown(section)).join('')).toBe(parseMarkdown(text));
    expect(sections.slice(0, finished.length)).toEqual(finished);
    finished = sections.slice(0, -1);
  }
  // The breaks fall before the code block, the inline code, the table, the quote and the last
  // line, but not before item 2.
  expect(finished).toHaveLength(5);
});

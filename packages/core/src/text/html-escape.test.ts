import { expect, test } from 'vitest';
import { escapeHtml } from './html-escape';

test('escapes the characters that markup would interpret, also in a text that already contains an entity', () => {
  expect(escapeHtml(`<a title="x" rel='y'>&amp;\n茶</a>`)).toBe(
    '&lt;a title=&quot;x&quot; rel=&#39;y&#39;&gt;&amp;amp;\n茶&lt;/a&gt;',
  );
});

import { expect, test } from 'vitest';
import { escapeHtml } from './html-escape';

test('escapes what markup would read, an entity included', () => {
  expect(escapeHtml(`<a title="x" rel='y'>&amp;\n茶</a>`)).toBe(
    '&lt;a title=&quot;x&quot; rel=&#39;y&#39;&gt;&amp;amp;\n茶&lt;/a&gt;',
  );
});

import type { MarkedExtension } from 'marked';
import { escapeHtml } from '../text/html-escape';

/** Reads an at sign before one of the names as a token of the type "mention", which holds the `name`. */
export function mentionRule(names: readonly string[]): MarkedExtension {
  return {
    extensions: [
      {
        name: 'mention',
        level: 'inline',
        start: (source) => source.indexOf('@'),
        tokenizer(source) {
          const name = mentionedNameAt(source, 0, names);
          return name === undefined ? undefined : { type: 'mention', raw: `@${name}`, name };
        },
        renderer: ({ raw }) => `<span class="mention">${escapeHtml(raw)}</span>`,
      },
    ],
  };
}

/**
 * The name that an at sign at `index` mentions. The longest wins, and a Latin name must end where its word
 * ends: "@Anna" does not mention Ann. A Chinese name may run straight into the sentence.
 */
export function mentionedNameAt(text: string, index: number, names: readonly string[]): string | undefined {
  if (text[index] !== '@') return undefined;
  let longest = '';
  for (const name of names) {
    if (name.length <= longest.length || !text.startsWith(name, index + 1)) continue;
    const last = index + name.length;
    if (!/^[a-z\d]{2}$/i.test(text.slice(last, last + 2))) longest = name;
  }
  return longest || undefined;
}

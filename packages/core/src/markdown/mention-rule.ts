import type { MarkedExtension } from 'marked';
import { escapeHtml } from '../text/html-escape';

/** Makes a token of the type "mention" from an @ and one of the names. */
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
 * The name that is mentioned by the @ at `index`. The longest matching name wins. A Latin name must be a whole word, so
 * "@Anna" does not mention Ann. A Chinese name may be followed by other text without a space.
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

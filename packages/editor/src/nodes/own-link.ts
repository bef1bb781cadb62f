import { PasteRule, type Mark } from '@tiptap/core';
import type { LinkOptions } from '@tiptap/extension-link';
import { CJK_PUNCTUATION_RANGES } from '@velmora/core/markdown/cjk-emphasis-rule';
import { linkTypedAddress } from './link-typed-address';

const CJK_PUNCTUATION = new RegExp(`[${CJK_PUNCTUATION_RANGES}]`, 'g');

/** Links as Chinese is written, with no blank behind an address, and with nothing of the page that they came from. */
export function ownLink(link: Mark): Mark {
  return link.extend({
    // Tiptap ends a link at the first blank. In Chinese, the whole rest of the line would become part of it.
    inclusive: false,

    // Chinese punctuation behind a typed address ends no word, so the words after it would become part of the link.
    addOptions() {
      const options = this.parent!() as LinkOptions;
      const shouldAutoLink = (url: string) => url.search(CJK_PUNCTUATION) < 0 && options.shouldAutoLink(url);
      return { ...options, shouldAutoLink };
    },

    // Tiptap keeps the classes that a pasted link had. With some of the program's own classes, a link could cover the
    // whole window.
    renderHTML({ mark, HTMLAttributes: { href, title } }) {
      return this.parent!({ mark, HTMLAttributes: { href, title } });
    },

    addProseMirrorPlugins() {
      return [...(this.parent?.() ?? []), linkTypedAddress(this.type)];
    },

    // Chinese puts no blank after an address, so a pasted one ends at the first full-width mark.
    addPasteRules() {
      return (this.parent?.() ?? []).map(({ find, handler }) => {
        if (typeof find !== 'function') return new PasteRule({ find, handler });
        return new PasteRule({
          find: (text, event) => find(text.replace(CJK_PUNCTUATION, ' '), event),
          handler,
        });
      });
    },
  });
}

import { PasteRule, type Mark } from '@tiptap/core';
import type { LinkOptions } from '@tiptap/extension-link';
import { withBlanksAroundAddresses } from '@velmora/core/markdown/bare-address';
import { REFUSED_ADDRESS, safeLinkAddress } from '@velmora/core/markdown/safe-link-address';
import { linkTypedAddress } from './link-typed-address';

/** Links as Chinese is written, with no blank behind an address, and with nothing of the page that they came from. */
export function ownLink(link: Mark): Mark {
  return link.extend({
    // Tiptap ends a link at the first blank. In Chinese, the whole rest of the line would become part of it.
    inclusive: false,

    // Tiptap takes all words up to a blank as one address, and links some that nothing here opens.
    addOptions() {
      const options = this.parent!() as LinkOptions;
      const shouldAutoLink = (url: string) =>
        withBlanksAroundAddresses(url) === url &&
        safeLinkAddress(url) !== REFUSED_ADDRESS &&
        options.shouldAutoLink(url);
      return { ...options, shouldAutoLink };
    },

    // Tiptap keeps the classes that a pasted link had. With some of the program's own classes, a link could cover the
    // whole window.
    renderHTML({ mark, HTMLAttributes: { href, title } }) {
      return this.parent!({ mark, HTMLAttributes: { href, title } });
    },

    addProseMirrorPlugins() {
      return [...(this.parent?.() ?? []), linkTypedAddress(this.type, this.editor)];
    },

    // Chinese puts no blank around an address.
    addPasteRules() {
      return (this.parent?.() ?? []).map(({ find, handler }) => {
        if (typeof find !== 'function') return new PasteRule({ find, handler });
        return new PasteRule({
          find: (text, event) => find(withBlanksAroundAddresses(text), event),
          handler,
        });
      });
    },
  });
}

import { PasteRule, type Mark } from '@tiptap/core';
import type { LinkOptions } from '@tiptap/extension-link';
import { withBlanksAroundAddresses } from '@velmora/core/markdown/bare-address';
import { REFUSED_ADDRESS, safeLinkAddress } from '@velmora/core/markdown/safe-link-address';
import { linkTypedAddress } from './link-typed-address';
import { showSitesBehindLinks } from './sites-behind-links';

/**
 * Changes Tiptap's links for Chinese text, which has no space after an address, and removes the formatting of the
 * page from which a link was copied.
 */
export function ownLink(link: Mark): Mark {
  return link.extend({
    // Tiptap continues a link until the first space. In Chinese, the whole rest of the line would become part of it.
    inclusive: false,

    // Tiptap treats everything up to a space as one address, and also links some that this program cannot open.
    addOptions() {
      const options = this.parent!() as LinkOptions;
      const shouldAutoLink = (url: string) =>
        withBlanksAroundAddresses(url) === url &&
        safeLinkAddress(url) !== REFUSED_ADDRESS &&
        options.shouldAutoLink(url);
      return { ...options, shouldAutoLink };
    },

    // Tiptap keeps the classes of a pasted link. With some of the program's own classes, a link could cover the whole
    // window.
    renderHTML({ mark, HTMLAttributes: { href, title } }) {
      return this.parent!({ mark, HTMLAttributes: { href, title } });
    },

    addProseMirrorPlugins() {
      return [
        ...(this.parent?.() ?? []),
        linkTypedAddress(this.type, this.editor),
        showSitesBehindLinks(this.type, this.editor),
      ];
    },

    // In Chinese, there are no spaces around an address. Tiptap would also replace the address of a pasted link whose
    // text is another one, such as a shortened address.
    addPasteRules() {
      const { type } = this;
      return (this.parent?.() ?? []).map(
        ({ find, handler }) =>
          new PasteRule({
            find:
              typeof find === 'function'
                ? (text, event) => find(withBlanksAroundAddresses(text), event)
                : find,
            handler(found) {
              const isLinked = found.state.doc.rangeHasMark(found.range.from, found.range.to, type);
              // A null would also drop the links of all other addresses.
              return isLinked ? undefined : handler(found);
            },
          }),
      );
    },
  });
}

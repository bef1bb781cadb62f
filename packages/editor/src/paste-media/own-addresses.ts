import { FILE_ANCHOR, PAGE_LINK_ANCHOR } from '../nodes/block-anchors';

const OWN_ADDRESSES = { src: 'img', href: `a:is(${FILE_ANCHOR}, ${PAGE_LINK_ANCHOR})` };

/**
 * Replaces paths with complete addresses in a copy. A body stores the site's own pictures, files and pages by their
 * paths, which no other program could load.
 */
export function writeWholeAddresses(copy: ParentNode, origin: string): void {
  changeAddresses(copy, (address) => (/^\/(?!\/)/.test(address) ? origin + address : address));
}

/** Replaces complete addresses with paths again, when a copy is pasted back into a body. */
export function writeOwnPaths(copy: ParentNode, origin: string): void {
  changeAddresses(copy, (address) =>
    address.startsWith(`${origin}/`) ? address.slice(origin.length) : address,
  );
}

function changeAddresses(copy: ParentNode, changed: (address: string) => string): void {
  for (const [name, tag] of Object.entries(OWN_ADDRESSES))
    for (const part of copy.querySelectorAll(tag)) {
      const address = part.getAttribute(name);
      if (address) part.setAttribute(name, changed(address));
    }
}

import type { Editor } from '@tiptap/core';
import type { MarkType, Node } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { rememberLast } from '@velmora/core/async/remember-last';
import { siteBehindLink } from '@velmora/core/markdown/site-behind-link';
import { textOf } from './node-attributes';

/**
 * Shows the real address after a link whose text names another website. This is only done in a read-only body, where a
 * click opens the link at once. While a body is edited, the popup of each link shows its address.
 */
export function showSitesBehindLinks(link: MarkType, editor: Editor): Plugin {
  const sitesIn = rememberLast((doc: Node) => DecorationSet.create(doc, sitesBehindLinks(doc, link)));
  return new Plugin({ props: { decorations: ({ doc }) => (editor.isEditable ? null : sitesIn(doc)) } });
}

function sitesBehindLinks(doc: Node, link: MarkType): Decoration[] {
  const sites: Decoration[] = [];
  const attributeOf = (node: Node, name: 'href' | 'title') => textOf(link.isInSet(node.marks)?.attrs[name]);
  let words = '';
  doc.descendants((node, pos, parent, index) => {
    const href = attributeOf(node, 'href');
    if (href === '') return;
    words += node.text ?? '';
    // A link can consist of several texts, such as a bold and a plain one.
    if (parent && index + 1 < parent.childCount && attributeOf(parent.child(index + 1), 'href') === href)
      return;
    const site = siteBehindLink(href, [words, attributeOf(node, 'title')]);
    words = '';
    if (site === '') return;
    const draw = () => Object.assign(document.createElement('span'), { textContent: site });
    sites.push(Decoration.widget(pos + node.nodeSize, draw, { key: site, marks: [], side: -1 }));
  });
  return sites;
}

import { cjkEmphasisRule } from '@velmora/core/markdown/cjk-emphasis-rule';
import { bareAddressRule } from '@velmora/core/markdown/parse-markdown';
import { Marked } from 'marked';

/** The Markdown parser of one editor. It cannot be shared: each editor registers its nodes' rules on it. */
export function createEditorMarked(): Marked {
  return new Marked({ gfm: true, breaks: true }, cjkEmphasisRule, bareAddressRule);
}

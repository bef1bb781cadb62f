import { cjkEmphasisRule } from '@velmora/core/markdown/cjk-emphasis-rule';
import { bareAddressRule } from '@velmora/core/markdown/parse-markdown';
import { Marked } from 'marked';
import { bodyHtmlRule } from './body-html-rule';
import { frontMatterAsCode } from './front-matter';

/** A parser that writes Markdown as the HTML that a body is read from. */
export function createEditorMarked(): Marked {
  return new Marked({ gfm: true, breaks: true }, cjkEmphasisRule, bareAddressRule, bodyHtmlRule, {
    hooks: { preprocess: frontMatterAsCode },
  });
}

import { cjkEmphasisRule } from '@velmora/core/markdown/cjk-emphasis-rule';
import { createMarkdownBudget } from '@velmora/core/markdown/markdown-budget';
import { serverPathRule } from '@velmora/core/markdown/server-path-rule';
import { createUsedDefinitions } from '@velmora/core/markdown/used-definitions';
import { bareAddressRule } from '@velmora/core/markdown/bare-address-rule';
import { listEndRule } from '@velmora/core/markdown/list-end-rule';
import { Marked } from 'marked';
import { bodyHtmlRule } from './body-html-rule';
import { frontMatterAsCode } from './front-matter';

/**
 * Returns a function that converts Markdown to the HTML from which a body is read. It throws for a text that takes
 * too long.
 */
export function createBodyHtmlWriter(): (markdown: string) => string {
  const definitions = createUsedDefinitions();
  const budget = createMarkdownBudget(10);
  const marked = new Marked(
    { gfm: true, breaks: true },
    serverPathRule,
    cjkEmphasisRule,
    bareAddressRule,
    definitions.rule,
    listEndRule,
    budget.rule,
    bodyHtmlRule,
    { hooks: { preprocess: frontMatterAsCode } },
  );
  return (markdown) => {
    budget.begin(markdown);
    return definitions.readWith(() => marked.parse(markdown, { async: false }));
  };
}

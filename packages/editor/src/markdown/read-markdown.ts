import { DOMParser as SchemaParser, type Fragment, type Schema } from '@tiptap/pm/model';
import { withLineFeeds } from '@velmora/core/text/line-breaks';
import { fittedHtml } from '../paste-media/fitted-html';
import { createBodyHtmlWriter } from './create-body-html-writer';

const writeBodyHtml = createBodyHtmlWriter();

/**
 * Reads Markdown as blocks. It becomes HTML first and goes the way of pasted HTML, so the schema's own rules read
 * both, and what Markdown leaves to HTML needs no rules of its own.
 */
export function readMarkdown(markdown: string, schema: Schema): Fragment {
  const html = fittedHtml(writeBodyHtml(withLineFeeds(markdown)));
  // A document that is parsed this way runs no script and loads nothing.
  const page = new DOMParser().parseFromString(html, 'text/html');
  return SchemaParser.fromSchema(schema).parse(page.body).content;
}

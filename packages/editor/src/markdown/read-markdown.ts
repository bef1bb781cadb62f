import { DOMParser as SchemaParser, type Fragment, type Schema } from '@tiptap/pm/model';
import { withLineFeeds } from '@velmora/core/text/line-breaks';
import { fittedHtml } from '../paste-media/fitted-html';
import { createBodyHtmlWriter } from './create-body-html-writer';

const writeBodyHtml = createBodyHtmlWriter();

/**
 * Converts Markdown to blocks. It is first converted to HTML and then read like pasted HTML. So the schema's rules
 * are used for both, and HTML inside Markdown needs no rules of its own.
 */
export function readMarkdown(markdown: string, schema: Schema): Fragment {
  const html = fittedHtml(writeBodyHtml(withLineFeeds(markdown)));
  // A document that is parsed this way runs no scripts and loads nothing.
  const page = new DOMParser().parseFromString(html, 'text/html');
  return SchemaParser.fromSchema(schema).parse(page.body).content;
}

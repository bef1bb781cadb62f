import { withLineFeeds } from '../../text/line-breaks';
import { insertText } from './write-as-typed';

/** Replaces unusual line breaks in text that is pasted or dropped into a text box of the page. */
export function normalizeLineBreaks(page: Document): () => void {
  const handle = (event: InputEvent) => {
    const text = withLineFeeds(event.data ?? '');
    if (text === (event.data ?? '')) return;
    event.preventDefault();
    // Only this way of inserting text keeps the caret and the undo history.
    insertText(page, text);
  };
  page.addEventListener('beforeinput', handle);
  return () => page.removeEventListener('beforeinput', handle);
}

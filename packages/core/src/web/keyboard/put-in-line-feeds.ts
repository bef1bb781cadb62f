import { withLineFeeds } from '../../text/line-breaks';

/** Gives what is pasted or dropped into any text box of the page the line breaks that a box knows. */
export function putInLineFeeds(page: Document): () => void {
  const hear = (event: InputEvent) => {
    const text = withLineFeeds(event.data ?? '');
    if (text === (event.data ?? '')) return;
    event.preventDefault();
    // The only way that keeps the caret and the steps of 復原.
    page.execCommand('insertText', false, text);
  };
  page.addEventListener('beforeinput', hear);
  return () => page.removeEventListener('beforeinput', hear);
}

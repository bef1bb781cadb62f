import { isRecord } from '../../value/is-record';

/** The part of the page's service worker container that carries messages. */
export interface ServiceWorkerLine extends EventTarget {
  controller: { postMessage(message: unknown): void } | null;
}

/** The site's service worker shows no push for the conversation that the person has open. */
export function tellActiveConversation(
  serviceWorker: ServiceWorkerLine | null,
  conversationId: string | null,
): void {
  serviceWorker?.controller?.postMessage({ type: 'ACTIVE_CONVERSATION', conversationId });
}

/** A service worker forgets everything when it sleeps, so it asks again. Returns the function that stops answering. */
export function answerActiveConversationQueries(
  serviceWorker: ServiceWorkerLine | null,
  current: () => string | null,
): () => void {
  const answer = (event: Event) => {
    const question = 'data' in event ? event.data : null;
    if (isRecord(question) && question.type === 'QUERY_ACTIVE_CONVERSATION')
      tellActiveConversation(serviceWorker, current());
  };
  serviceWorker?.addEventListener('message', answer);
  return () => serviceWorker?.removeEventListener('message', answer);
}

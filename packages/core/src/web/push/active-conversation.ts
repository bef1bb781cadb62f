import { isRecord } from '../../value/is-record';

/** The part of the page's `ServiceWorkerContainer` for exchanging messages. */
export interface ServiceWorkerMessages extends EventTarget {
  controller: { postMessage(message: unknown): void } | null;
}

/** Tells the service worker which conversation is open, because it shows no push notifications for that one. */
export function tellActiveConversation(
  serviceWorker: ServiceWorkerMessages | null,
  conversationId: string | null,
): void {
  serviceWorker?.controller?.postMessage({ type: 'ACTIVE_CONVERSATION', conversationId });
}

/**
 * Tells the service worker the open conversation each time that it asks. It asks because it forgets the conversation
 * when the browser stops it. Returns the function that ends this.
 */
export function answerActiveConversationQueries(
  serviceWorker: ServiceWorkerMessages | null,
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

import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { OfflineError, responseWasLost } from '@velmora/core/http/request-failures';

/**
 * Returns a function that sends the messages of one conversation one after another, because a message gets its time when it
 * arrives at the site. If one is not sent because the connection was lost, those that wait behind it fail too, because they
 * would overtake it.
 */
export function createSendOrder() {
  const inOrder = createOneAfterAnother<string>();
  const losses = new Map<string, number>();

  return <Sent>(send: () => Promise<Sent>, conversationId: string): Promise<Sent> => {
    const lossesBefore = losses.get(conversationId) ?? 0;
    return inOrder(async () => {
      if ((losses.get(conversationId) ?? 0) !== lossesBefore)
        throw new Error('The message before this one was not sent.');
      try {
        return await send();
      } catch (error) {
        if (responseWasLost(error) || error instanceof OfflineError)
          losses.set(conversationId, lossesBefore + 1);
        throw error;
      }
    }, conversationId);
  };
}

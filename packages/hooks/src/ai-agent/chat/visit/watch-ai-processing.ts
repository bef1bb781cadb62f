/*
 * Keeps a flag of the chat store in step with the local database. It reads at the start, when
 * `ai_conversations` changes and when another conversation is opened. Each result carries the id
 * it was read for, so an answer that arrives after a switch is dropped.
 */
import { readIsAiProcessing } from '@velmora/sync/ai-agent/is-ai-processing';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { readAtEachChange } from '@velmora/sync/local-workspace-store/read-at-each-change';
import type { AiChatStore } from '../store/ai-chat-state';

/** Updates `aiProcessing` from the synced row of the open conversation. Returns the function that stops it. */
export function watchAiProcessing(chat: AiChatStore, reader: LocalChatReader): () => void {
  const database = reader.powerSync();
  if (!database) return () => {};

  const openId = () => chat.getState().activeConversation?.id;
  const take = (on: boolean) => {
    if (on !== chat.getState().aiProcessing) chat.getState().setAiProcessing(on);
  };

  const reads = readAtEachChange(database, {
    tables: ['ai_conversations'],
    async read() {
      const id = openId();
      return { id, on: id !== undefined && (await readIsAiProcessing(database, id)) };
    },
    tell({ id, on }) {
      if (id === openId()) take(on);
    },
    errorText: '[ai-app] whether the AI is answering could not be read:',
  });
  const unsubscribe = chat.subscribe((state, before) => {
    if (state.activeConversation?.id === before.activeConversation?.id) return;
    // Cleared before the new read has answered, as otherwise the flag of the previous conversation
    // would be shown for this one.
    take(false);
    reads.ask();
  });
  reads.ask();

  return () => {
    unsubscribe();
    reads.stop();
  };
}

import type { ConversationRecordings } from '../local-folder-actions/local-folder-actions';
import type { ScreenRecordings } from './screen-recordings';

/** The recordings as the coding app uses them: by conversation, and stopped by the person. */
export function conversationRecordings(recordings: ScreenRecordings): ConversationRecordings {
  return {
    runningOf(conversationId) {
      const row = recordings.running().find(({ owner }) => owner === conversationId);
      return row ? { label: row.source, startedAt: row.startedAt, mostSeconds: row.mostSeconds } : null;
    },
    stopRunning: (conversationId) => recordings.stopRunning(conversationId, null, 'person'),
  };
}

import { USER_PARTICIPANT_TYPE as PERSON } from '@velmora/core/conversation/sender-types';
import { startPracticeSite, type PracticeSite } from '../../practice-site/src/practice-site';

const LINES = [
  '好，沒問題。',
  '木作的報價單已經放進專案文件，請看一下第三頁。',
  '**本週進度**\n\n- 舊地磚拆除：完成\n- 木平台骨架：進行中',
  '南側有排水溝，平台要留檢修口，兩個各 45 × 45，位置我再和師傅確認，確認完會把圖更新到同一份文件裡。',
];

export const chatIdOf = (place: number) => `c0000000-0000-4000-8000-${String(place).padStart(12, '0')}`;
export const chatTitleOf = (place: number) => `頻道 ${place} 號`;
export const messageIdOf = (place: number, index: number) => `m${place}-${index}`;

/** A site on which `lin` has one group for each entry of `lengths`, with that many messages, all of them read. */
export function startChatSite(lengths: number[]): Promise<PracticeSite> {
  const now = Date.now();
  const minutesAgo = (minutes: number) => new Date(now - minutes * 60_000).toISOString();

  return startPracticeSite({
    data: {
      chat_conversations: lengths.map((_, place) => ({
        id: chatIdOf(place),
        type: 'internal',
        is_group: 1,
        title: chatTitleOf(place),
        created_at: minutesAgo(100_000),
        last_message_at: minutesAgo(place + 1),
      })),
      chat_conversation_participants: lengths.flatMap((_, place) =>
        ['lin', 'chen', 'wu'].map((person) => ({
          id: `p${place}-${person}`,
          conversation_id: chatIdOf(place),
          participant_type: PERSON,
          participant_id: person,
          participant_name: person,
          last_read_at: minutesAgo(0),
        })),
      ),
      chat_messages: lengths.flatMap((length, place) =>
        Array.from({ length }, (_, index) => ({
          id: messageIdOf(place, index),
          conversation_id: chatIdOf(place),
          sender_type: PERSON,
          sender_id: index % 3 === 0 ? 'lin' : 'chen',
          type: 'text',
          content: LINES[index % LINES.length],
          created_at: minutesAgo(place + length - index),
          updated_at: minutesAgo(place + length - index),
        })),
      ),
    },
  });
}

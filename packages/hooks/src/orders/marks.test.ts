import { environmentViewOf } from '@velmora/core/ai-agent/environments/environment-view';
import { aiConversation } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandAiChat } from '@velmora/test-kit/ai-agent/hand-ai-chat';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createStore } from 'zustand/vanilla';
// These features declare the types of their tables.
import type {} from '../../../../practice-site/src/features/ai-agent/feature';
import type {} from '../../../../practice-site/src/features/environments/feature';
import { saveOpenConversationPublic } from '../ai-agent/chat/sends/save-open-conversation-public';
import { createFolderAllowanceStore } from '../ai-agent/chat/side-panel/folder-allowance-store';
import { followOpenConversationMarks } from '../ai-agent/chat/visit/follow-open-conversation-marks';

// The rows of the site reach the device late, each at the step `sync`. Another device may have changed them too.
test('the star, 公開分享 and the switches of an Environment never jump back to an earlier press', async () => {
  const clock = vi.spyOn(Date, 'now');
  onTestFinished(() => clock.mockRestore());
  const found = await findBrokenOrder({
    failedOnce: ['star, answer, star, answer, sync', 'commands, answer, commands, answer, sync'],
    upTo: 3,
    random: 150,
    restMs: 5000,
    fates: ['answer'],
    async open({ site, http, timers, rest }) {
      clock.mockImplementation(timers.now);
      const { ai_conversations: conversations, work_folders: environments } = site.tables;
      const id = crypto.randomUUID();
      conversations.put({ id, creator_id: 'lin', is_starred: 0, visibility: 'private' });
      environments.put({ id, user_id: 'lin', kind: 'cloud', name: '雲端', path: '/', allow_commands: 0 });
      let environmentChanges = 0;
      const stored = () => ({
        star: Boolean(conversations.get(id)!.is_starred),
        share: conversations.get(id)!.visibility === 'public',
        commands: Boolean(environments.get(id)!.allow_commands),
      });
      const conversationOf = ({ star, share }: ReturnType<typeof stored>) =>
        aiConversation(id, { is_starred: star, visibility: share ? 'public' : 'private' });
      const environmentOf = ({ commands }: ReturnType<typeof stored>, changes = 0) => ({
        ...environmentViewOf({ id, allow_writes: false, allow_recordings: false } as never, null),
        allowCommands: commands,
        updatedAt: String(changes),
      });

      const { chat, parts } = createHandAiChat({ http, timers });
      const list = createStore(() => ({ conversations: [conversationOf(stored())] }));
      chat.getState().setActiveConversation(conversationOf(stored()));
      const stop = followOpenConversationMarks(chat, list as never);
      const switches = createFolderAllowanceStore({
        http,
        environment: environmentOf(stored()),
        isOnline: () => true,
      }).getState;
      const shown = () => {
        const { is_starred: star, visibility } = chat.getState().activeConversation!;
        return { star, share: visibility === 'public', commands: switches().shown.allowCommands };
      };

      const late: { row: ReturnType<typeof stored>; changes: number }[] = [];
      const stops = [
        conversations.onChange(() => void late.push({ row: stored(), changes: environmentChanges })),
        environments.onChange(() => void late.push({ row: stored(), changes: ++environmentChanges })),
      ];
      const last = stored();
      let hasOther = false;
      let isSharing = false;
      const jumps: object[] = [];
      const sync = () => {
        const next = late.shift();
        if (!next) return false;
        const before = shown();
        list.setState({ conversations: [conversationOf(next.row)] });
        switches().follow(environmentOf(next.row, next.changes));
        const now = shown();
        for (const name of ['star', 'share', 'commands'] as const)
          if (!hasOther && before[name] === last[name] && now[name] !== last[name])
            jumps.push({ name, to: now[name] });
      };
      return {
        steps: {
          star() {
            last.star = !shown().star;
            void chat.getState().toggleStar();
          },
          share() {
            if (isSharing) return false;
            isSharing = true;
            last.share = !shown().share;
            void saveOpenConversationPublic(parts, chat, id, last.share).then(() => (isSharing = false));
          },
          commands() {
            if (switches().saving) return false;
            last.commands = !shown().commands;
            void switches().set('commands', last.commands);
          },
          sync,
          // The sync may leave out a row that has changed again.
          syncNewest() {
            late.splice(0, late.length - 1);
            return sync();
          },
          async otherDevice() {
            await rest(5000);
            while (late.length > 0) sync();
            await timers.pass(10_000);
            hasOther = true;
            conversations.patch(id, { is_starred: Number(!stored().star) });
          },
        },
        fault() {
          while (late.length > 0) sync();
          stops.forEach((end) => end());
          stop();
          const all = [stored(), shown(), ...(hasOther ? [] : [last])];
          const isRight = new Set(all.map((each) => JSON.stringify(each))).size === 1;
          return isRight && jumps.length === 0 ? null : { jumps, all };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});

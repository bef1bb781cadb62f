import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
import { createPendingPictures } from '../media-editor/image-workspace/pending-pictures';
import { createThemeStore } from '../media-editor/theme/theme-store';

// A theme is typed into while another one is added, typed into and deleted.
test('a theme holds what was typed last, and a deleted one stays away', async () => {
  const found = await findBrokenOrder({
    seeds: ['mediaEditor'],
    upTo: 3,
    random: 250,
    async open({ site, http, timers }) {
      const themes = site.tables.imageThemes;
      const old = themes.find({ name: '版畫' })!;
      themes.patch(old.id, { prompt: '無' });
      themes.removeWhere({ name: '主題' });
      const said: string[] = [];
      const notify = (words: string) => (said.push(words), () => {});
      const { getState: now } = createThemeStore({
        unsavedWork: createUnsavedWork(),
        http,
        notify,
        defaultModelId: () => 'practice-draw',
        setCount() {},
        pending: createPendingPictures({ notify }),
        timers,
        toDataUrl: async () => '',
      });
      await now().load();
      const before = now().themes.length;
      const shown = (id: string | null) => now().themes.find((each) => each.id === id);
      const oldId = now().themes.find(({ name }) => name === '版畫')!.id;
      let last = '無';
      /** The new theme: its id, and its text, or null if it was deleted. */
      let made: { id: string; words: string | null } | null = null;
      const type = (words: string) => () => {
        if (last === words) return false;
        now().select(oldId);
        now().changePrompt((last = words));
      };
      return {
        steps: {
          甲: type('甲'),
          乙: type('乙'),
          colleague: () => void themes.patch(old.id, { aspectRatio: '4:3' }),
          read: () => void now().load(),
          add() {
            if (made) return false;
            now().add();
            made = { id: now().selectedThemeId!, words: '' };
          },
          write() {
            if (!made || made.words === null || !shown(made.id)) return false;
            now().select(made.id);
            now().changePrompt((made.words += '新'));
          },
          remove() {
            if (!made || made.words === null || !shown(made.id)) return false;
            void now().remove(made.id);
            made.words = null;
          },
        },
        fault() {
          const wanted = {
            last,
            count: before + Number(made !== null && made.words !== null),
            words: made?.words || '',
          };
          const newest = (list: readonly { prompt?: string | null }[]) =>
            made?.words ? (list.find(({ prompt }) => prompt === made!.words)?.prompt ?? 'missing') : '';
          const stored = {
            last: themes.get(old.id)!.prompt,
            count: themes.all().length,
            words: newest(themes.all()),
          };
          const drawn = {
            last: shown(oldId)?.prompt,
            count: now().themes.length,
            words: newest(now().themes),
          };
          now().stopSaving();
          const all = [wanted, stored, drawn];
          return new Set(all.map((each) => JSON.stringify(each))).size === 1 || said.length > 0 ? null : all;
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});

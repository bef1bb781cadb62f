import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
// This feature declares the types of its tables.
import type {} from '../../../../practice-site/src/features/workflow/feature';
import { createEditorStore } from '../workflow/editor-store';

const GRAPH = {
  nodes: [{ id: 'one', name: 'one', type: 'manualTrigger', position: [0, 0] as [number, number] }],
};

// `again` leaves the workflow and opens it again.
test('a workflow has the name and the switch that were chosen last', async () => {
  const found = await findBrokenOrder({
    upTo: 3,
    random: 200,
    fates: ['answer', 'lose', 'refuse'],
    async open({ site, http }) {
      const id = crypto.randomUUID();
      site.tables.workflows.put({
        id,
        ownerId: 'lin',
        name: '無',
        isActive: false,
        deletedAt: null,
        graph: GRAPH,
      });
      const errors: string[] = [];
      const openEditor = () => {
        const store = createEditorStore({ http, onWorkflow() {} });
        store.subscribe(({ error }) => {
          if (error) errors.push(error);
        });
        return { now: store.getState, opened: store.getState().open(id) };
      };
      let editor = openEditor();
      await editor.opened;
      const last = { name: '無', isActive: false };
      const name = (words: string) => () => {
        const { loading, workflow, rename } = editor.now();
        if (loading || workflow?.name === words) return false;
        last.name = words;
        void rename(words);
      };
      return {
        steps: {
          甲: name('甲'),
          乙: name('乙'),
          active() {
            const { loading, workflow, toggleActive } = editor.now();
            if (loading || !workflow) return false;
            last.isActive = !workflow.is_active;
            void toggleActive();
          },
          read: () => void editor.now().refresh(),
          again: () => void (editor = openEditor()),
        },
        fault() {
          const { name, isActive } = site.tables.workflows.get(id)!;
          const shown = editor.now().workflow!;
          const all = [last, { name, isActive }, { name: shown.name, isActive: shown.is_active }];
          return new Set(all.map((each) => JSON.stringify(each))).size === 1 || errors.length > 0
            ? null
            : all;
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});

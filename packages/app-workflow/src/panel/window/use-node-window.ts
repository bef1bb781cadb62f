import { createPinnedData, type PinnedData } from '@velmora/hooks/workflow/graph/pinned-data';
import { createLinkedTurns, type LinkedTurns } from '@velmora/hooks/workflow/node-data/linked-turns';
import { createNodePick, type NodePickStore } from '@velmora/hooks/workflow/node-data/node-pick';
import { useAskToConfirm } from '@velmora/hooks/platform/platform-context';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useEffect, useState } from 'react';
import { useEditorStore } from '../../contexts/editor-context';
import { createFieldDrag, type FieldDragStore } from '../field-drag';
import { useSaveAndRun, type SaveAndRun } from './use-save-and-run';

export type NodeWindowTab = 'fields' | 'settings';

/** The state of a node's window that is kept when another node is opened. */
export interface NodeWindowParts {
  settings: NodeSettingsStore;
  pins: PinnedData;
  drag: FieldDragStore;
  turns: LinkedTurns;
  /** The node that is chosen in 「輸入資料」, by the id of the open node. */
  inputPick: NodePickStore;
  saveAndRun: SaveAndRun;
  tab: NodeWindowTab;
  setTab(tab: NodeWindowTab): void;
  /** Applies what was typed, and closes the window. */
  close(): Promise<void>;
}

const HALF_TYPED_QUESTION = '這個視窗裡有還沒存下來的內容。要放棄那些內容，關掉這個視窗嗎？';

export function useNodeWindow(settings: NodeSettingsStore): NodeWindowParts {
  const { graph } = useEditorStore().getState();
  const [kept] = useState(() => ({
    settings,
    pins: createPinnedData(graph),
    drag: createFieldDrag(),
    turns: createLinkedTurns(),
    inputPick: createNodePick(),
  }));
  const [tab, setTab] = useState<NodeWindowTab>('fields');
  const askToConfirm = useAskToConfirm();
  const saveAndRun = useSaveAndRun(settings, kept.pins);
  const { forget } = saveAndRun;

  useEffect(() => {
    const reset = () => {
      kept.drag.getState().dispose();
      forget();
      kept.inputPick.getState().forget();
      kept.turns.input.getState().forget();
      kept.turns.output.getState().forget();
    };
    // This also covers a window that was closed because another workflow was opened.
    const unsubscribe = settings.subscribe(({ openName, isNew }, before) => {
      // What is typed right after a node was added belongs into its fields.
      if (isNew && !before.isNew) setTab('fields');
      if (openName === null && before.openName !== null) reset();
    });
    return () => {
      unsubscribe();
      reset();
    };
  }, [settings, kept, forget]);

  return {
    ...kept,
    saveAndRun,
    tab,
    setTab,
    async close() {
      const { openName, halfTyped, close } = settings.getState();
      if (halfTyped.size > 0 && !(await askToConfirm.ask(HALF_TYPED_QUESTION))) return;
      if (settings.getState().openName === openName) close();
    },
  };
}

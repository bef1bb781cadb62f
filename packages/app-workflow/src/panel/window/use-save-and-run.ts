import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import type { PinnedDataDoor } from '@velmora/hooks/workflow/graph/pinned-data';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { createNodeRun, type NodeRunStore } from '@velmora/hooks/workflow/run/node-run';
import { runOverPin } from '@velmora/hooks/workflow/run/run-over-pin';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useCallback, useState } from 'react';
import { useEditorStore } from '../../contexts/editor-context';
import { useWorkflowRun } from '../../contexts/run-context';

export interface SaveAndRun {
  nodeRun: NodeRunStore;
  /** 「儲存並執行」. A node with a pin asks first. */
  press(): void;
  /** Drops the results, and waits no longer for a run in the background. */
  forget(): void;
  question: PinQuestion;
}

/** 「更新釘選資料」. */
export interface PinQuestion {
  isOpen: boolean;
  /** Whether the items of the run take the place of the pin. */
  cover: boolean;
  setCover(cover: boolean): void;
  confirm(): void;
  cancel(): void;
}

export function useSaveAndRun(settings: NodeSettingsStore, pins: PinnedDataDoor): SaveAndRun {
  const http = useHttpClient();
  const editor = useEditorStore();
  const socket = useWorkspaceServices()?.socket ?? null;
  const { remember } = useWorkflowRun();
  const [nodeRun] = useState(() =>
    createNodeRun({ http, editor, settings, socketOf: () => socket?.get() ?? null, remember }),
  );
  const [isOpen, setIsOpen] = useState(false);
  const [cover, setCover] = useState(true);

  const forget = useCallback(() => {
    setIsOpen(false);
    nodeRun.getState().forget();
  }, [nodeRun]);

  return {
    nodeRun,
    press() {
      const { openName } = settings.getState();
      if (openName === null || nodeRun.getState().running) return;
      if (!pins.isPinned(openName)) return void nodeRun.getState().run();
      setCover(true);
      setIsOpen(true);
    },
    forget,
    question: {
      isOpen,
      cover,
      setCover,
      confirm() {
        setIsOpen(false);
        void runOverPin(nodeRun, pins, cover);
      },
      cancel: () => setIsOpen(false),
    },
  };
}

/*
 * Lays out the screen of an open workflow: top bar, notices, canvas, run panel, node window and
 * dialogs. The run context decides whether the canvas gets the workflow's own graph or that of a
 * past run or version, and in the second case nothing can be edited or opened. The node window and
 * the dialogs stand outside the inert area, so they are not blocked while another workflow is
 * being read.
 */
import { ErrorStrip, NoticeStrip } from '@velmora/app-shared/layout/notice-strip';
import { NEW_WORKFLOW_NAME } from '@velmora/core/workflow/list/workflow-list';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useScheduledOnce } from '@velmora/shell/frame/use-scheduled-once';
import { Button } from '@velmora/ui/button/button';
import { useStore } from 'zustand';
import { WorkflowCanvas } from '../canvas/workflow-canvas';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowRun } from '../contexts/run-context';
import { OpenDialog } from '../dialogs/open-dialog';
import { preloadFields } from '../panel/fields/field-components';
import { NodeSettingsModal } from '../panel/window/node-settings-modal';
import { RunPanel } from '../run/run-panel';
import { WorkflowTopBar } from '../top-bar/workflow-top-bar';
import type { RunPanelSwitch } from '../visit/use-run-panel-switch';
import { leaveOldGraph } from './leave-old-graph';

/**
 * The canvas opens nodes through the same settings store that the node window reads. runPanel is
 * switched from both the canvas and the panel itself.
 */
export interface OpenWorkflowProps {
  settings: NodeSettingsStore;
  runPanel: RunPanelSwitch;
}

export function OpenWorkflow({ settings, runPanel }: OpenWorkflowProps) {
  const editor = useEditorStore();
  const loading = useStore(editor, (state) => state.loading);
  // Comparing with true turns a missing workflow into false, so nothing can be edited without one.
  const mayEdit = useStore(editor, ({ workflow }) => workflow?.may_edit === true);
  // While this is set, its id is the key of the canvas, and otherwise the key is 'editing'. Each
  // switch therefore mounts a new canvas, and no canvas state passes from one graph to the other.
  const viewing = useStore(useWorkflowRun().oldGraph, (state) => state.viewing);
  useScheduledOnce(preloadFields);

  return (
    <>
      {/* While another workflow is being read, a press may be meant for that one and must not change this one. */}
      <div inert={loading} className="flex min-h-0 flex-1 flex-col">
        <WorkflowTopBar />
        <WorkflowErrorBar />
        <OldGraphBanner />
        <div className="relative flex min-h-0 flex-1 flex-col">
          <WorkflowCanvas
            key={viewing?.id ?? 'editing'}
            graph={viewing?.graph ?? editor.getState().graph}
            canEdit={mayEdit && !viewing}
            // The node of a past run or version may have been deleted or changed.
            onOpenNode={({ name }, isNew) => !viewing && settings.getState().open(name, isNew)}
            runPanelOn={runPanel.isOpen}
            onToggleRunPanel={() => runPanel.set(!runPanel.isOpen)}
          />
          <RunPanel isOpen={runPanel.isOpen} onClose={() => runPanel.set(false)} />
        </div>
      </div>
      <NodeSettingsModal settings={settings} />
      <OpenDialog />
    </>
  );
}

/**
 * Shows two separate problems: a workflow that could not be created, with a button to try again,
 * and the editor's last error, which can be dismissed. Both can be visible at once.
 */
export function WorkflowErrorBar() {
  const editor = useEditorStore();
  const error = useStore(editor, (state) => state.error);
  const notCreated = useStore(editor, (state) => state.notCreated);
  const name = useStore(editor, ({ workflow }) => workflow?.name ?? '');
  // A workflow that was not created counts as unsaved only if its name was changed. With the name
  // still equal to NEW_WORKFLOW_NAME, this reports nothing to lose.
  useUnsavedForm({ hasUnsaved: notCreated !== null && name !== NEW_WORKFLOW_NAME, words: () => name });

  return (
    <>
      {notCreated && (
        <NoticeStrip
          tone="error"
          role="alert"
          action={
            <Button variant="outline" onClick={notCreated.tryAgain}>
              再試一次
            </Button>
          }
        >
          {notCreated.line}
        </NoticeStrip>
      )}
      <ErrorStrip text={error} onClose={editor.getState().dismissError} />
    </>
  );
}

/** Says that the canvas shows the graph of a past run or of a saved version, and has a button to return. */
export function OldGraphBanner() {
  // The whole run context is kept because leaveOldGraph needs its flows as well as oldGraph.
  const run = useWorkflowRun();
  const viewing = useStore(run.oldGraph, (state) => state.viewing);
  if (!viewing) return null;

  return (
    <NoticeStrip
      tone="warning"
      icon="history"
      role="status"
      action={
        <Button variant="outline" size="toolbar" onClick={() => leaveOldGraph(run)}>
          回到編輯
        </Button>
      }
    >
      {viewing.bannerText}
    </NoticeStrip>
  );
}

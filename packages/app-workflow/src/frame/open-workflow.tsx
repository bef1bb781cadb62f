import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useScheduledOnce } from '@velmora/shell/frame/use-scheduled-once';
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
import { OldGraphBanner } from './old-graph-banner';
import { WorkflowErrorBar } from './workflow-error-bar';

export interface OpenWorkflowProps {
  settings: NodeSettingsStore;
  runPanel: RunPanelSwitch;
}

export function OpenWorkflow({ settings, runPanel }: OpenWorkflowProps) {
  const editor = useEditorStore();
  const loading = useStore(editor, (state) => state.loading);
  const mayEdit = useStore(editor, ({ workflow }) => workflow?.may_edit === true);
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

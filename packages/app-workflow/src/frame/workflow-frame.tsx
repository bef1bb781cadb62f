/*
 * Puts the sidebar and the main area into the app's shell, and loads the workflow screen
 * separately so that the sidebar appears first. The main area needs both a workflow in the editor
 * store and the loaded code, and shows the empty state until it has them.
 */
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useLateArea } from '@velmora/shell/frame/late-part/use-late-part';
import { NotLoaded } from '@velmora/shell/screens/not-loaded';
import { useStore } from 'zustand';
import { useEditorStore } from '../contexts/editor-context';
import { WorkflowSidebar } from '../sidebar/workflow-sidebar';
import type { RunPanelSwitch } from '../visit/use-run-panel-switch';
import { WorkflowEmptyState } from './workflow-empty-state';
import { WORKFLOW_FRAME_SHAPE } from './workflow-frame-shape';

export interface WorkflowFrameProps {
  /** The id of the workflow in the address. Until it is read, the previous one is shown. */
  openId: string | null;
  settings: NodeSettingsStore;
  runPanel: RunPanelSwitch;
}

/** The canvas needs a large library, and the sidebar must not wait for it. */
const loadOpenWorkflow = () => import('./open-workflow');

export function WorkflowFrame({ openId, settings, runPanel }: WorkflowFrameProps) {
  const isHeld = useStore(useEditorStore(), ({ workflow }) => workflow !== null);
  const late = useLateArea(loadOpenWorkflow, openId !== null);

  const main = () => {
    // A workflow without code yet gives isComing as true, which shows the loading text. A failed
    // load is reported only once a workflow is held.
    if (!isHeld || !late) return <WorkflowEmptyState openId={openId} isComing={isHeld} />;
    return late === 'failed' ? <NotLoaded /> : <late.OpenWorkflow settings={settings} runPanel={runPanel} />;
  };
  // The workflow screen brings its own heading, so the shell's is set to null then. This spread
  // must follow WORKFLOW_FRAME_SHAPE to replace its heading.
  const hasOwnHeading = isHeld && late !== null && late !== 'failed';
  return (
    <MainShell
      {...WORKFLOW_FRAME_SHAPE}
      {...(hasOwnHeading && { heading: null })}
      sidebar={<WorkflowSidebar openId={openId} />}
    >
      {main()}
    </MainShell>
  );
}

/*
 * Lets a person edit the settings of one workflow and, where the form offers them, the shared
 * settings of its project. Both drafts come from one form hook but are saved separately, by the
 * footer and by the button of the section. The number boxes report half-typed text through a
 * context, which blocks both save buttons and counts as unsaved. After a save of the workflow the
 * dialog closes, unless the project still has unsaved changes. Then it stays open and moves the
 * focus to the button that saves them.
 */
import { timeZoneChoices } from '@velmora/core/calendar/time-zones';
import {
  ERROR_WORKFLOW_HELP,
  ERROR_WORKFLOW_LABEL,
  NOT_CHOSEN,
  RUN_TIMEOUT_LABEL,
  runTimeoutHelp,
  runTimeoutPlaceholder,
  TIME_ZONE_HELP,
  TIME_ZONE_LABEL,
  TIME_ZONE_PLACEHOLDER,
  WORKFLOW_SETTINGS_TITLE,
} from '@velmora/core/workflow/settings/settings-words';
import { errorWorkflowOptions, projectRunLimit } from '@velmora/core/workflow/settings/workflow-settings';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useCurrentTimeZone } from '@velmora/hooks/platform/platform-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useWorkflowSettingsForm } from '@velmora/hooks/workflow/settings/use-workflow-settings-form';
import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { Button } from '@velmora/ui/button/button';
import { ComboboxSelect } from '@velmora/ui/form/combobox/combobox-select';
import { Alert } from '@velmora/ui/modal/alert';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useRef } from 'react';
import { HalfTypedBoxesContext, useHalfTypedBoxes } from '../panel/fields/box/half-typed';
import { SettingNumberBox } from '../panel/window/setting-number-box';
import { ProjectSettingsSection } from './project-settings-section';
import { SettingsField } from './settings-field';

/**
 * Takes the place of the id that `SettingsField` would generate. It is the same text in every such
 * dialog, so only one may be on the page at a time.
 */
const RUN_TIMEOUT_ID = 'workflow-run-timeout';

export interface WorkflowSettingsDialogProps {
  workflow: WorkflowRecord;
  /**
   * Without it the fields of the workflow are disabled and 「儲存」 is not rendered. The section of
   * the project does not depend on it, and appears whenever the form returns a project.
   */
  canEdit: boolean;
  /** Called with the saved workflow, even if the dialog was closed since. */
  onSaved: (record: WorkflowRecord) => void;
  /** Must read the open workflow again, because it contains the limits of its project. */
  onProjectSaved: () => void;
  onOpenWorkflow: (id: string) => void;
  onClose: () => void;
}

/** The dialog 「工作流設定」. Use the workflow's id as its key. */
export function WorkflowSettingsDialog({
  workflow,
  canEdit,
  onSaved,
  onProjectSaved,
  onOpenWorkflow,
  onClose,
}: WorkflowSettingsDialogProps) {
  // `project` can be absent, for example when its settings could not be read, so the code below
  // allows for that. `projectRead` is what reports such a failure in the dialog.
  const { own, project, projectRead, usage } = useWorkflowSettingsForm(workflow);
  const deviceZone = useCurrentTimeZone().zone();
  // After its `await`, `save` still has the values of the render in which it was pressed. The
  // fields of the project stay open to typing meanwhile, so a plain `project` could miss a change
  // made during the save, and the dialog would close and lose it.
  const latestProject = useLatest(project);
  const isMounted = useIsMounted();
  const saveProjectButton = useRef<HTMLButtonElement>(null);
  // An incomplete number cannot be saved, so the dialog must not close with it.
  const { hasHalfTyped, report } = useHalfTypedBoxes();
  // One upper bound serves the box, its help and its placeholder, so the three cannot disagree.
  const limit = projectRunLimit(workflow);
  const hasProject = workflow.project !== null;
  // Either save locks the fields of the workflow and 「儲存」, so the workflow's save cannot start
  // while the project's is under way.
  const isSaving = own.saving || project?.saving === true;
  // A setting that is changed during a save would be lost when the dialog closes.
  const isOff = !canEdit || isSaving;

  async function save() {
    // Without a record the dialog stays open, with the draft kept and any `own.error` shown in the
    // form.
    const record = await own.save();
    if (!record) return;
    // This comes before the check for mounting, because the page needs the new record even when
    // the dialog is gone.
    onSaved(record);
    // A closed dialog has no button to focus, and going on could call `onClose` a second time for
    // one closing.
    if (!isMounted()) return;
    // The settings of the project apply to all its workflows, so only their own button saves them.
    if (latestProject.read()?.changed) saveProjectButton.current?.focus();
    else onClose();
  }

  // The error workflow options are built with the drafted id, so a chosen workflow that was
  // deleted can still be displayed. The time zones are built with the saved zone, not the drafted
  // one, so the list stays the same while a person tries others.
  return (
    <HalfTypedBoxesContext value={report}>
      <ModalShell
        title={WORKFLOW_SETTINGS_TITLE}
        // `unsaved` already includes typed text. Otherwise the dialog would also ask about text that the project's own
        // button has saved while the dialog stayed open.
        handlesTypedText
        unsaved={own.changed || project?.changed === true || hasHalfTyped}
        onClose={onClose}
        bodyClass="flex flex-col gap-5 p-4"
        footer={
          <>
            <Button variant="outline" onClick={onClose}>
              取消
            </Button>
            {canEdit && (
              <Button disabled={isSaving || hasHalfTyped} onClick={() => void save()}>
                {isSaving ? '儲存中…' : '儲存'}
              </Button>
            )}
          </>
        }
      >
        <SettingsField label={ERROR_WORKFLOW_LABEL} help={ERROR_WORKFLOW_HELP}>
          {(id) => (
            <ComboboxSelect
              id={id}
              clearable
              disabled={isOff}
              value={own.draft.error_workflow_id}
              options={errorWorkflowOptions(workflow.error_workflow_choices, own.draft.error_workflow_id)}
              placeholder={NOT_CHOSEN}
              onChange={(value) => own.change('error_workflow_id', value as string | null)}
            />
          )}
        </SettingsField>
        <SettingsField label={RUN_TIMEOUT_LABEL} help={runTimeoutHelp(limit, hasProject)} id={RUN_TIMEOUT_ID}>
          {(id) => (
            <SettingNumberBox
              empty={null}
              id={id}
              min={1}
              max={limit}
              disabled={isOff}
              value={own.draft.run_timeout_seconds ?? null}
              placeholder={runTimeoutPlaceholder(limit, hasProject)}
              onChange={(seconds) => own.change('run_timeout_seconds', seconds)}
            />
          )}
        </SettingsField>
        <SettingsField label={TIME_ZONE_LABEL} help={TIME_ZONE_HELP}>
          {(id) => (
            <ComboboxSelect
              id={id}
              clearable
              disabled={isOff}
              value={own.draft.timezone}
              options={timeZoneChoices(deviceZone, workflow.settings.timezone).map((zone) => ({
                value: zone,
                label: zone,
              }))}
              placeholder={TIME_ZONE_PLACEHOLDER}
              onChange={(value) => own.change('timezone', value as string | null)}
            />
          )}
        </SettingsField>
        {own.error !== '' && (
          <div ref={bringIntoView}>
            <Alert tone="error" role="alert">
              {own.error}
            </Alert>
          </div>
        )}
        <ReadFailed read={projectRead} />
        {project && (
          <ProjectSettingsSection
            openId={workflow.id}
            project={project}
            saveButton={saveProjectButton}
            usage={usage}
            canSave={!hasHalfTyped}
            onSaved={onProjectSaved}
            onOpenWorkflow={onOpenWorkflow}
          />
        )}
      </ModalShell>
    </HalfTypedBoxesContext>
  );
}

/*
 * Draws the form for the limits and the default error workflow that the workflows of a project
 * share. The draft and its error come from the form hook of the parent, so nothing typed is stored
 * here. An edit goes to `change` under its key, and the button calls `save`, which leads to
 * `onSaved` only if it succeeded. The usage of the current hour is placed under the limits that
 * are marked for it, and its links lead out through `onOpenWorkflow`.
 */
import type { RunUsage } from '@velmora/core/workflow/settings/settings-requests';
import {
  CAPS_NEXT_RUN_NOTE,
  NOT_CHOSEN,
  NUMBER_IDS,
  PROJECT_ERROR_WORKFLOW_LABEL,
  PROJECT_LIMIT_FIELDS,
  PROJECT_LIMIT_KEYS,
  PROJECT_SETTINGS_HEADING,
  SAVE_PROJECT_SETTINGS_LABEL,
  RUN_USAGE_HOUR,
  runUsageCapText,
  runUsageRefusedText,
  runUsageRunsText,
} from '@velmora/core/workflow/settings/settings-words';
import { projectErrorChoices } from '@velmora/core/workflow/settings/workflow-settings';
import type { useWorkflowSettingsForm } from '@velmora/hooks/workflow/settings/use-workflow-settings-form';
import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { Button } from '@velmora/ui/button/button';
import { ComboboxSelect } from '@velmora/ui/form/combobox/combobox-select';
import { StatusText } from '@velmora/ui/form/status-text';
import { useId, type Ref } from 'react';
import { SettingNumberBox } from '../panel/window/setting-number-box';
import { SettingsField } from './settings-field';

export interface ProjectSettingsSectionProps {
  /** The open workflow. */
  openId: string;
  /**
   * The hook may have no project to offer, so the type is taken from its result with the empty
   * case removed. The dialog renders this section only when there is one.
   */
  project: NonNullable<ReturnType<typeof useWorkflowSettingsForm>['project']>;
  /**
   * The dialog holds this ref to move the focus here when its own save leaves changes of the
   * project unsaved.
   */
  saveButton: Ref<HTMLButtonElement>;
  usage: RunUsage | null;
  /**
   * Only disables the button. Whether anything was changed plays no part here.
   */
  canSave: boolean;
  /**
   * A save that resolves to false does not call this. An error text, if the form has one, appears
   * above the button and is scrolled into view.
   */
  onSaved: () => void;
  onOpenWorkflow: (id: string) => void;
}

/** The settings for all workflows of the project, which have a button of their own. */
export function ProjectSettingsSection({
  openId,
  project: { draft, error, change, save },
  saveButton,
  usage,
  canSave,
  onSaved,
  onOpenWorkflow,
}: ProjectSettingsSectionProps) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} className="flex flex-col gap-5 border-t border-line pt-5">
      <h3 id={headingId} className="font-semibold">
        {PROJECT_SETTINGS_HEADING}
      </h3>
      {PROJECT_LIMIT_KEYS.map((key) => {
        // The same `max` bounds the box and fills its placeholder, so a `max` of 100 gives 「最高
        // 100」 in an empty box. The lowest limit is 1, and a missing limit is null, not 0.
        const { label, max, help, showsRunUsage } = PROJECT_LIMIT_FIELDS[key];
        return (
          <div key={key} className="flex flex-col gap-2">
            <SettingsField label={label} help={help} id={NUMBER_IDS[key]}>
              {(id) => (
                <SettingNumberBox
                  empty={null}
                  id={id}
                  min={1}
                  max={max}
                  value={draft[key]}
                  placeholder={`最高 ${max}`}
                  onChange={(limit) => change(key, limit)}
                />
              )}
            </SettingsField>
            {showsRunUsage && usage && <RunUsageBlock usage={usage} onOpen={onOpenWorkflow} />}
          </div>
        );
      })}
      <StatusText size="xs">{CAPS_NEXT_RUN_NOTE}</StatusText>
      <SettingsField label={PROJECT_ERROR_WORKFLOW_LABEL}>
        {(id) => (
          <ComboboxSelect
            id={id}
            clearable
            value={draft.default_error_workflow_id}
            options={projectErrorChoices(draft, openId)}
            placeholder={NOT_CHOSEN}
            onChange={(value) => change('default_error_workflow_id', value as string | null)}
          />
        )}
      </SettingsField>
      {error !== '' && (
        <div ref={bringIntoView}>
          <StatusText tone="error" role="alert">
            {error}
          </StatusText>
        </div>
      )}
      <Button
        ref={saveButton}
        variant="outline"
        className="self-start"
        disabled={!canSave}
        onClick={() => void save().then((isSaved) => isSaved && onSaved())}
      >
        {SAVE_PROJECT_SETTINGS_LABEL}
      </Button>
    </section>
  );
}

/**
 * With `refused` at 0 the warning is left out, and without workflows the list is left out, so an
 * hour without runs or refusals shows just the first line.
 */
interface RunUsageBlockProps {
  usage: RunUsage;
  onOpen: (workflowId: string) => void;
}

/** Shows which workflows of the project used its runs in the current hour. */
export const RunUsageBlock = ({ usage: { runs, cap, refused, workflows }, onOpen }: RunUsageBlockProps) => (
  <div className="flex flex-col gap-1.5 rounded-md bg-surface px-3 py-2 text-sm">
    <p>
      {RUN_USAGE_HOUR} <strong className="font-semibold">{runs}</strong> {runUsageCapText(cap)}
    </p>
    {refused > 0 && <StatusText tone="warning">{runUsageRefusedText(refused)}</StatusText>}
    {workflows.length > 0 && (
      <ul className="flex flex-col">
        {workflows.map((workflow) => (
          <li key={workflow.id} className="flex items-center justify-between gap-3">
            <Button variant="link" className="min-w-0 shrink" onClick={() => onOpen(workflow.id)}>
              <span className="truncate">{workflow.name}</span>
            </Button>
            <span className="shrink-0 text-muted">{runUsageRunsText(workflow.runs)}</span>
          </li>
        ))}
      </ul>
    )}
  </div>
);

/*
 * Draws the form for the name, the request and the schedule of a piece of scheduled work. The
 * caller owns the values: edits leave through `onSet`, a submit calls `onSave`, and the result
 * returns as `saving`, `refusal` or `saved`. On each render the form also hands its remaining
 * props, with `changed` among them, to the hook for unsaved work.
 */
import type { ReactNode } from 'react';

import type {
  ScheduledWorkFormValues,
  SetScheduledWorkField,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-form';
import {
  SAVE_SCHEDULED_WORK,
  SCHEDULED_WORK_FIELD_LABELS,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { Alert } from '@velmora/ui/modal/alert';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

import { ScheduleFields } from './schedule-fields';
import { type UnsavedScheduledWork, useUnsavedScheduledWork } from './use-scheduled-work-leave';

export interface ScheduledWorkFormProps extends UnsavedScheduledWork {
  form: ScheduledWorkFormValues;
  /** If false, only the name can be changed. */
  wholeWork: boolean;
  /**
   * Disables the save button against a second submit. The fields do not look at it and can still
   * be edited.
   */
  saving: boolean;
  /**
   * Null if there is none. While it is set, it is shown in place of the saved message.
   */
  refusal: string | null;
  /**
   * If false, the status line is still rendered, but empty, so that screen readers already know
   * the live region when its text appears.
   */
  saved: boolean;
  onSet: SetScheduledWorkField;
  onSave(): void;
  leadingField?: ReactNode;
  saveLabel?: string;
  /**
   * A reason disables saving only; the fields stay as they are.
   */
  blockedBy?: string | null;
}

export function ScheduledWorkForm({
  form,
  wholeWork,
  saving,
  refusal,
  saved,
  onSet,
  onSave,
  leadingField,
  saveLabel = SAVE_SCHEDULED_WORK,
  blockedBy = null,
  ...unsaved
}: ScheduledWorkFormProps) {
  // Read from `unsaved` instead of being named among the parameters, which would take it out of
  // the object that the hook needs.
  const { changed } = unsaved;
  useUnsavedScheduledWork(unsaved);
  // `noValidate` turns off the browser's own checks, so the limits on the number inputs do not
  // stop a submit. Values out of range therefore reach `onSave`.
  return (
    <form
      noValidate
      data-test="scheduled-work-form"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load a new page.
        event.preventDefault();
        onSave();
      }}
      className="flex flex-col gap-4"
    >
      {leadingField}
      <Label label={SCHEDULED_WORK_FIELD_LABELS.name} htmlFor="scheduled-work-name">
        <TextInput
          id="scheduled-work-name"
          value={form.name}
          onChange={(text) => onSet('name', String(text))}
        />
      </Label>
      {!wholeWork && (
        <Alert tone="warn" data-test="scheduled-work-structure-changed">
          這個排程工作的結構已在「工作流」改過，請到「工作流」修改排程與要求。
        </Alert>
      )}
      <Label label={SCHEDULED_WORK_FIELD_LABELS.request} htmlFor="scheduled-work-request">
        <Textarea
          id="scheduled-work-request"
          rows={3}
          value={form.request}
          onChange={(text) => onSet('request', text)}
          disabled={!wholeWork}
        />
      </Label>
      <ScheduleFields form={form} onSet={onSet} disabled={!wholeWork} />
      <div className="mt-1 flex items-center gap-3">
        <DisabledTooltip content={blockedBy}>
          <Button type="submit" disabled={!changed || saving || blockedBy !== null}>
            {saveLabel}
          </Button>
        </DisabledTooltip>
        {refusal !== null ? (
          <StatusText tone="error" role="alert">
            {refusal}
          </StatusText>
        ) : (
          <StatusText role="status">{saved && '已儲存。'}</StatusText>
        )}
      </div>
    </form>
  );
}

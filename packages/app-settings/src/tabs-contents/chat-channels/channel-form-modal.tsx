/*
 * Draws the form that creates a chat channel or edits an existing one. `useChannelForm` owns the
 * draft, the options, the save and its error; the fields show the draft and hand each change to
 * `set` as a small patch. The chosen platform decides which credential fields appear. For an
 * existing channel, the place and the platform are plain text, as they cannot be changed here.
 */
import { ErrorLine } from '@velmora/app-shared/environments/error-line';
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { CHANNEL_NAME_MAX_LENGTH, LINE_TYPE } from '@velmora/core/settings/chat-channels/channel-draft';
import type { ChannelPlacesAnswer } from '@velmora/core/settings/chat-channels/channel-requests';
import {
  CHANNEL_ACTIVE_LABEL,
  CHANNEL_CANCEL,
  CHANNEL_NAME_LABEL,
  CHANNEL_NAME_NOTE,
  CHANNEL_PLACE_LABEL,
  CHANNEL_ROLES_LABEL,
  CHANNEL_ROLES_NOTE,
  CHANNEL_ROLES_SPOKEN,
  CHANNEL_TYPE_FIXED_NOTE,
  CHANNEL_TYPE_LABEL,
  EDIT_CHANNEL_TITLE,
  NEW_CHANNEL_TITLE,
  PRIVATE_CHANNEL_PLACE,
} from '@velmora/core/settings/chat-channels/channel-words';
import { SAVE_LABEL, SAVING_LABEL } from '@velmora/core/settings/settings-words';
import { type EditedChannel, useChannelForm } from '@velmora/hooks/settings/chat-channels/use-channel-form';
import { Button } from '@velmora/ui/button/button';
import { CheckboxGroup } from '@velmora/ui/form/choices/checkbox-group';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { type SubmitEvent, useId } from 'react';
import { ChannelTextField } from './channel-text-field';
import { LineFields, MetaFields } from './platform-fields';
import { WebhookField } from './webhook-field';

export interface ChannelFormModalProps {
  /** Null for a new channel. */
  editing: EditedChannel | null;
  /**
   * The places that a channel can belong to, already loaded by the caller. The form hook gets them
   * as they are.
   */
  places: ChannelPlacesAnswer;
  onClose(): void;
}

/** The form of one chat channel. */
export function ChannelFormModal({ editing, places, onClose }: ChannelFormModalProps) {
  // The person can close this window while a save is running, and `ErrorLine` goes with it. The
  // hook therefore also gets a toast, which does not depend on the window.
  const onRefusedLate = useRefusalToast();
  const form = useChannelForm({ editing, places, onClose, onRefusedLate });
  const { draft, set } = form;
  // Links the submit button in the footer to the form, since the button is drawn outside of the
  // form element.
  const id = useId();
  // Every type other than LINE shares `MetaFields`. Moving between LINE and another type swaps the
  // component, so React mounts the fields anew and any state inside them is dropped.
  const PlatformFields = draft.type === LINE_TYPE ? LineFields : MetaFields;

  // A private channel has no project, but a radio button needs a value. A `project_id` of `null`
  // is therefore offered as `PRIVATE_PLACE`, and a draft without a project selects that same
  // button; `pickPlace` receives the value as it was offered. The cancel button stays enabled
  // during a save, so closing does not wait for the response. The submit button follows `maySave`,
  // and while it is disabled, Enter in a field sends nothing either. The roles are left out when
  // there are none to offer, so no empty group appears.
  return (
    <ModalShell
      title={form.isEdit ? EDIT_CHANNEL_TITLE : NEW_CHANNEL_TITLE}
      widthClass="max-w-xl"
      unsaved={form.unsaved}
      onClose={onClose}
      saving={form.saving}
      footer={
        <>
          <Button variant="quiet" onClick={() => onClose()}>
            {CHANNEL_CANCEL}
          </Button>
          <Button type="submit" form={id} disabled={!form.maySave}>
            {form.saving ? SAVING_LABEL : SAVE_LABEL}
          </Button>
        </>
      }
    >
      <form
        id={id}
        className="flex flex-col gap-4"
        onSubmit={(event: SubmitEvent) => {
          // Keeps the browser from sending the form itself, which would load the page anew and
          // lose the draft.
          event.preventDefault();
          form.submit();
        }}
      >
        <Label label={CHANNEL_PLACE_LABEL}>
          {form.isEdit ? (
            <p className="text-sm">{form.isPrivate ? PRIVATE_CHANNEL_PLACE : form.place?.name}</p>
          ) : (
            <RadioGroup
              aria-label={CHANNEL_PLACE_LABEL}
              options={form.placeOptions.map(({ project_id, name }) => ({
                value: project_id ?? PRIVATE_PLACE,
                label: name,
              }))}
              value={draft.projectId ?? PRIVATE_PLACE}
              onValueChange={form.pickPlace}
            />
          )}
        </Label>
        <Label label={CHANNEL_TYPE_LABEL}>
          {form.isEdit ? (
            <p className="text-sm">
              {form.typeLabel(draft.type)}
              <span className="text-muted">{CHANNEL_TYPE_FIXED_NOTE}</span>
            </p>
          ) : (
            <RadioGroup
              aria-label={CHANNEL_TYPE_LABEL}
              options={form.typeOptions}
              value={draft.type}
              onValueChange={(type) => set({ type })}
            />
          )}
        </Label>
        <ChannelTextField
          label={CHANNEL_NAME_LABEL}
          note={CHANNEL_NAME_NOTE}
          maxLength={CHANNEL_NAME_MAX_LENGTH}
          value={draft.name}
          onChange={(name) => set({ name })}
        />
        <WebhookField address={form.webhook} />
        <PlatformFields draft={draft} channel={form.channel} onChange={set} />
        {form.roleOptions.length > 0 && (
          <Label label={CHANNEL_ROLES_LABEL}>
            <CheckboxGroup
              aria-label={CHANNEL_ROLES_SPOKEN}
              options={form.roleOptions}
              value={draft.roleIds}
              onValueChange={(roleIds) => set({ roleIds })}
            />
            <StatusText size="xs">{CHANNEL_ROLES_NOTE}</StatusText>
          </Label>
        )}
        <label className="flex cursor-pointer items-center gap-2.5 self-start text-sm">
          <Toggle
            aria-label={CHANNEL_ACTIVE_LABEL}
            pressed={draft.isActive}
            onPressedChange={(isActive) => set({ isActive })}
          />
          {CHANNEL_ACTIVE_LABEL}
        </label>
        <ErrorLine words={form.saveError} />
      </form>
    </ModalShell>
  );
}

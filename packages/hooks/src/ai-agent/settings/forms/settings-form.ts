import type { NewPermissionFields } from '@velmora/core/permission/form-permission-rules';
import type { MoveQuestion, MovingDraft } from '@velmora/core/permission/move-question';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import type { HeldMove } from '../../../permission/held-move';

/** "refused" means that the form has found an error in the input and shows it. */
export type SaveStep<Payload> =
  | { kind: 'nothing' }
  | { kind: 'refused' }
  | { kind: 'send'; payload: Payload };

/** Returns the question to ask before a save that would move the row. Null if none is needed. */
export type MoveRule<Payload> = (payload: Payload, draft: MovingDraft) => MoveQuestion | null;

export interface SettingsFormSource<Payload, NewPayload = Payload> {
  isNew: boolean;
  prepareSave(fields: PermissionFields): SaveStep<Payload>;
  send(payload: Payload): void;
  prepareCreate?(newFields: NewPermissionFields | null): SaveStep<NewPayload>;
  create?(payload: NewPayload): void;
  permission: {
    draft: { getState(): MovingDraft };
    changed: boolean;
    newFields: NewPermissionFields | null;
    fields(): PermissionFields;
    afterSave(): void;
  };
  onSaveRefused?(): void;
  onCreateRefused?(): void;
  boxesUnsaved: boolean;
  /** The number of successful saves of this row. */
  savedCount: number;
  onDirtyChange(unsaved: boolean): void;
  moveRule?: MoveRule<Payload>;
}

/** Handles 儲存. If the save would move the row, the person is asked first. */
export function submitSettingsForm<Payload, NewPayload>(
  form: SettingsFormSource<Payload, NewPayload>,
  held: HeldMove<Payload>,
): void {
  const { permission } = form;
  if (form.isNew) {
    const step = form.prepareCreate?.(permission.newFields);
    if (step?.kind === 'refused') form.onCreateRefused?.();
    if (step?.kind === 'send') form.create?.(step.payload);
    return;
  }
  const step = form.prepareSave(permission.fields());
  if (step.kind === 'refused') form.onSaveRefused?.();
  if (step.kind === 'send' && !held.asks(step.payload, permission.draft.getState())) form.send(step.payload);
}

export function confirmSettingsMove<Payload>(
  move: HeldMove<Payload>,
  send: (payload: Payload) => void,
): void {
  const payload = move.confirm();
  if (payload !== null) send(payload);
}

export function createSavedCountWatch() {
  let seen: number | undefined;
  return {
    see(savedCount: number, afterSave: () => void): void {
      const isNewSave = seen !== undefined && seen !== savedCount;
      seen = savedCount;
      if (isNewSave) afterSave();
    },
  };
}

import {
  defaultPaneOf,
  PANES_BY_TAB,
  type PanedTab,
  type PaneOf,
} from '@velmora/core/ai-agent/settings-panes';
import { SETTINGS_LEAVE_QUESTION } from '@velmora/core/ai-agent/settings/lists/list-words';
import { panesDrawn } from '@velmora/core/ai-agent/settings/lists/rail-tabs';
import {
  isSubjectReadonly,
  permissionReadFailure,
  subjectPermissionSource,
  subjectRow,
  waitsForPermissionRead,
  type RowSubject,
} from '@velmora/core/ai-agent/settings/lists/row-subject';
import type { NewPermissionFields } from '@velmora/core/permission/form-permission-rules';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import { listPageAt } from '@velmora/core/settings/settings-address';
import { SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { atPress } from '@velmora/core/web/press/at-press';
import { useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createHeldMove, heldQuestion } from '../../../permission/held-move';
import { useFormPermission } from '../../../permission/use-form-permission';
import { useAppLeaving } from '../../../shared/app-leaving-context';
import { holdValue } from '../../../shared/hold-value';
import { useAgainWhenOnline } from '../../../shared/use-again-when-online';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { useUnsavedForm } from '../../../shared/use-unsaved-work';
import { usePaneCorrection } from './pane-correction';
import type { RowDraftStore } from '../../../form/row-draft';
import {
  isSaving,
  savedCountOf,
  type PanelReports,
  type RowPanelStore,
  type RowTypes,
  type WriteOutcome,
} from './row-panel-store';

/** "refused" means that the form has found an error in the input and shows it. */
export type SaveStep<Payload> =
  | { kind: 'nothing' }
  | { kind: 'refused' }
  | { kind: 'send'; payload: Payload };

/** What the tab of a list provides for its panel and its forms. */
export interface RowBinding<T extends RowTypes, List extends PanedTab> {
  list: List;
  subject: RowSubject<T['row']>;
  pane: PaneOf<List>;
  pickPane(pane: PaneOf<List>, options?: { replace?: boolean }): void;
  panel: RowPanelStore<T>;
  reports: PanelReports<T['row']>;
}

export interface RowFormSteps<T extends RowTypes, Pane> {
  prepareSave(form: { readonly: boolean; saving: boolean; extra: PermissionFields }): SaveStep<T['payload']>;
  prepareCreate?(form: { saving: boolean; newFields: NewPermissionFields | null }): SaveStep<T['newPayload']>;
  /** Whether the draft has typed text that no save sends, because it is incomplete. */
  hasIncomplete?(): boolean;
  /** The pane with the error after a save was refused by the form or the site. The draft then holds the reason. */
  paneOfRefusal?(): Pane | null;
}

/** Connects the draft of a form with its panel, permissions and panes. The form needs `useFormKey` as its React key. */
export function useRowForm<T extends RowTypes, List extends PanedTab>(
  { list, subject, pane, pickPane, panel, reports }: RowBinding<T, List>,
  draft: RowDraftStore<T['row'], T['boxes']>,
  steps: RowFormSteps<T, PaneOf<List>>,
) {
  const row = subjectRow(subject);
  const readonly = isSubjectReadonly(subject);
  const isMounted = useIsMounted();
  const saving = useStore(panel, (state) => isSaving(state, draft));
  const permission = useFormPermission(subjectPermissionSource(subject, pane));
  const panes = panesDrawn<PaneOf<List>>(PANES_BY_TAB[list], permission.shown);
  const { shownPane, openPane } = usePaneCorrection({
    pane,
    drawn: panes,
    fallback: defaultPaneOf(list),
    replacePane: (next) => pickPane(next, { replace: true }),
    openPane: pickPane,
  });

  // A refusal that comes while the app is already disappearing could not be read in the form.
  const isLeaving = useAppLeaving();
  useLayoutEffect(() => (isLeaving ? undefined : panel.getState().show(draft)), [panel, draft, isLeaving]);
  useLayoutEffect(() => {
    if (row) draft.getState().follow(row);
  }, [draft, row]);

  // While a save is under way, the person may leave without a question, unless they have typed since. The permissions
  // cannot be changed meanwhile.
  const [sent] = useState(() => holdValue<T['boxes'] | null>(null));
  const isOnItsWay = () =>
    isSaving(panel.getState(), draft) &&
    !steps.hasIncomplete?.() &&
    holdsSameData(sent.read(), draft.getState().boxes);
  useUnsavedForm({
    hasUnsaved: () => panel.getState().dirty && !isOnItsWay(),
    question: SETTINGS_LEAVE_QUESTION,
    // The draft belongs to the form, so nothing is lost by opening another pane of the same row.
    losesWork(to) {
      const page = listPageAt(to);
      return page?.tab !== list || page.rowId !== draft.getState().rowId;
    },
    words: () => draft.getState().typedText(),
  });

  const settle = (write: Promise<WriteOutcome>) => {
    sent.set(draft.getState().boxes);
    const press = atPress();
    void write.then((outcome) => {
      const refused = outcome === 'refused' && steps.paneOfRefusal?.();
      const open = () => refused && isMounted() && openPane(refused);
      if (refused) press.ifStillWaiting(open, { title: SAVE_FAILED, label: '查看' });
    });
  };
  const update = (payload: T['payload']) => settle(panel.getState().submitUpdate(payload, reports));
  const create = (payload: T['newPayload']) => settle(panel.getState().submitCreate(payload, reports));

  function take<Payload>(step: SaveStep<Payload> | undefined, send: (payload: Payload) => void): void {
    const refused = step?.kind === 'refused' && steps.paneOfRefusal?.();
    if (refused) openPane(refused);
    if (step?.kind === 'send') send(step.payload);
  }

  const readFailure = useStore(permission.draft, ({ status }) =>
    permissionReadFailure(subject, shownPane, status),
  );
  useAgainWhenOnline(readFailure ? permission.draft.getState().readAgain : undefined);

  const [move] = useState(() => createHeldMove<T['payload']>());
  const prepareSave = () => steps.prepareSave({ readonly, saving, extra: permission.fields() });
  function submit(): void {
    if (subject.kind === 'new')
      return take(steps.prepareCreate?.({ saving, newFields: permission.newFields }), create);
    take(prepareSave(), (payload) => {
      if (!move.asks(payload, permission.draft.getState())) update(payload);
    });
  }

  const { changed, afterSave } = permission;
  const savedCount = useStore(panel, (state) => savedCountOf(state, row?.id ?? null));
  const [firstSavedCount] = useState(savedCount);
  useLayoutEffect(() => {
    if (savedCount !== firstSavedCount) afterSave();
  }, [savedCount, firstSavedCount, afterSave]);

  const unsaved = useStore(draft, (state) => state.isUnsaved(readonly)) || changed;
  useEffect(() => {
    if (!unsaved) return;
    panel.getState().setDirty(true);
    return () => panel.getState().setDirty(false);
    // `savedCount` is a dependency because the first save sets `dirty` to false, although the person may have typed on.
  }, [panel, unsaved, savedCount]);

  return {
    submit,
    /** The question about a save that would move the row. */
    question: useStore(move.store, heldQuestion),
    confirmMove() {
      // Prepared again, because others may have changed the row while the question was shown.
      if (move.confirm()) take(prepareSave(), update);
    },
    cancelMove: move.cancel,
    readonly,
    saving,
    /** Whether this form was saved and nothing was changed since. */
    isSaved: savedCount > firstSavedCount && !saving && !unsaved,
    permission,
    panes,
    shownPane,
    openPane,
    failure: useStore(draft, (state) => state.failure),
    waitsForRead: waitsForPermissionRead(subject, permission.newFields),
    readFailure,
  };
}

export type RowFormFlow<List extends PanedTab> = ReturnType<typeof useRowForm<RowTypes, List>>;

/*
 * Shows whether a view is public, and offers a switch to those who may change it. `useViewPublic`
 * holds the value and does the requests, while the component works out from the two rights what
 * can be pressed. Turning the switch on leads to a `question`, which `confirm` or `cancel`
 * answers. Turning it off is saved without one.
 */
import { SHARE_TAB_WORDS } from '@velmora/core/sharing/share-words';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import {
  viewPublicLockedLine,
  viewPublicEffectLine,
  viewPublicStateLine,
} from '@velmora/core/table-view/view-share-words';
import { useViewPublic } from '@velmora/hooks/table-view/settings-box/permission/use-view-public';
import { StatusText } from '@velmora/ui/form/status-text';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';

export interface ViewPublicSectionProps {
  kind: TableViewKind;
  /** The name of the kind of view. */
  word: string;
  /**
   * Nothing else of the view is used, so a caller can pass a small object with these four fields.
   */
  view: Pick<TableView, 'id' | 'is_public' | 'can_publish' | 'can_manage'>;
  /** Called after the site has saved the change. */
  onPublished: (isPublic: boolean) => void;
}

/**
 * The switch 公開分享 of a view. It makes every row public that uses the permissions of the Source Table, so turning it on
 * needs a confirmation.
 */
export function ViewPublicSection({ kind, word, view, onPublished }: ViewPublicSectionProps) {
  const { id, is_public, can_publish: mayPublish, can_manage: mayManage } = view;
  const { value, saving, reading, error, question, toggle, confirm, cancel } = useViewPublic(
    { kind, word, id, is_public },
    onPublished,
  );
  // Each direction needs its own right: `can_manage` to make a public view private, `can_publish`
  // to make a private one public. With `can_manage` alone, a public view can be turned off, but
  // then the switch is locked and the line with the reason appears.
  const mayTurn = value ? mayManage : mayPublish;
  // Used in both branches below: as the note of the switch if the person has at least one of the
  // rights, otherwise under a plain sentence with the current state.
  const effect = <span data-test="view-share-public-reach">{viewPublicEffectLine(word)}</span>;

  return (
    <div className="flex flex-col gap-2">
      {mayManage || mayPublish ? (
        <ToggleWithNote
          title={SHARE_TAB_WORDS.public}
          note={effect}
          pressed={value}
          disabled={!mayTurn || saving || reading}
          onPressedChange={toggle}
          data-test="view-share-public"
        />
      ) : (
        <>
          <p data-test="view-share-public-text">{viewPublicStateLine(word, value)}</p>
          <p className="text-xs text-muted">{effect}</p>
        </>
      )}
      {/* Aligned with the label of the switch. */}
      <div className="flex flex-col gap-1 pl-11.5 empty:hidden">
        {mayManage && !mayPublish && !value && (
          <StatusText size="xs" data-test="view-share-public-locked">
            {viewPublicLockedLine(word)}
          </StatusText>
        )}
        {error && (
          <StatusText tone="error" size="xs" role="alert" data-test="view-share-public-error">
            {error}
          </StatusText>
        )}
      </div>
      <ConfirmDialog
        open={question !== null}
        title={question?.title ?? ''}
        message={question?.message ?? ''}
        onConfirm={confirm}
        onCancel={cancel}
      />
    </div>
  );
}

/*
 * Draws one favorite, either as its name with the actions or as an input for a new name. The
 * `rename` prop alone decides which, and the row keeps no state: typing goes up through `onType`
 * and comes back as `rename.typed`. Because the two views replace each other, the button for
 * editing is mounted anew after each edit, and that is when it can take the focus.
 */
import { assetTotalLabel } from '@velmora/core/media-editor/asset/asset-words';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { FAVORITE_WORDS } from '@velmora/core/media-editor/favorite/favorite-words';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Pill } from '@velmora/ui/status/pill';
import type { KeyboardEvent } from 'react';

export interface FavoriteRename {
  id: string;
  /** The name when the input was opened. Another window may change it meanwhile. */
  opened: string;
  /**
   * The text as it stands in the input, not trimmed.
   */
  typed: string;
}

/** An unchanged name is not saved, because it would replace the one that another window has given since. */
export const isRenamed = ({ opened, typed }: FavoriteRename): boolean => typed.trim() !== opened;

export interface FavoriteRowProps {
  favorite: Favorite;
  /** Null unless the name is being edited. */
  rename: FavoriteRename | null;
  /** True if the name in this row was edited last. The button 「編輯」 then gets the focus back. */
  wasEdited: boolean;
  onType(name: string): void;
  onStartEdit(): void;
  onSave(): void;
  onCancelEdit(): void;
  onOpenPermissions(address: string): void;
  onDelete(): void;
}

export function FavoriteRow(props: FavoriteRowProps) {
  const { favorite, rename } = props;
  return (
    <li className="flex min-h-13 flex-wrap items-center gap-x-4 gap-y-1 rounded-xl border border-line bg-surface-2 px-4 py-2 shadow-sm">
      {rename === null ? (
        <>
          <h4 className="min-w-0 font-semibold wrap-anywhere">{favorite.name}</h4>
          <Pill>{assetTotalLabel(favorite.assets_count)}</Pill>
          <FavoriteActions {...props} />
        </>
      ) : (
        <Rename {...props} rename={rename} />
      )}
    </li>
  );
}

/**
 * The three actions depend on separate parts of `access`, so a person may see any combination of
 * them, or none.
 */
function FavoriteActions({
  favorite: { name, access },
  wasEdited,
  onStartEdit,
  onOpenPermissions,
  onDelete,
}: FavoriteRowProps) {
  // `permissions` is both the condition for its button and the address that the button passes on.
  const { permissions, may_edit: mayEdit, is_owner: isOwner } = access;
  // The visible words are the same in each row, so the accessible label adds the name. For a
  // favorite "Trips" it is the action's words followed by 「Trips」.
  const label = (words: string) => `${words}「${name}」`;
  return (
    <div className="ml-auto flex items-center gap-4">
      {permissions && (
        <Button
          variant="muted-link"
          data-test="favorite-permissions"
          data-tip={FAVORITE_WORDS.permissions}
          aria-label={label(FAVORITE_WORDS.permissions)}
          onClick={() => onOpenPermissions(permissions)}
        >
          <Icon name="lock" />
          {FAVORITE_WORDS.permissions}
        </Button>
      )}
      {mayEdit && (
        <Button
          variant="muted-link"
          autoFocus={wasEdited}
          aria-label={label(FAVORITE_WORDS.edit)}
          onClick={onStartEdit}
        >
          {FAVORITE_WORDS.edit}
        </Button>
      )}
      {isOwner && (
        <Button variant="danger-link" aria-label={label(FAVORITE_WORDS.delete)} onClick={onDelete}>
          {FAVORITE_WORDS.delete}
        </Button>
      )}
    </div>
  );
}

/**
 * Mounted only during an edit. It takes the focus and selects the whole name, so that typing
 * replaces it and an arrow key keeps it.
 */
function Rename({
  rename,
  onType,
  onSave,
  onCancelEdit,
}: Pick<FavoriteRowProps, 'onType' | 'onSave' | 'onCancelEdit'> & { rename: FavoriteRename }) {
  // An input that was opened but not changed doesn't count as unsaved. Spaces added around the
  // name don't either, because `isRenamed` trims the text.
  useUnsavedForm({ hasUnsaved: isRenamed(rename) });
  // Keys that belong to an input method are left alone. Otherwise the Enter that confirms a
  // Chinese candidate would save a half-typed name, and Escape would end the edit instead of the
  // composition. Other keys go on to the input as usual.
  const handleKey = (event: KeyboardEvent) => {
    if (isImeKey(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    // Without this, Enter would also press the button that gets the focus.
    event.preventDefault();
    if (event.key === 'Enter') onSave();
    else onCancelEdit();
  };
  return (
    <>
      <TextInput
        autoFocus
        aria-label={FAVORITE_WORDS.namePlaceholder}
        className="min-w-0 flex-1"
        value={rename.typed}
        onChange={(typed) => onType(String(typed))}
        onFocus={({ currentTarget }) => currentTarget.select()}
        onKeyDown={handleKey}
      />
      <Button variant="link" onClick={onSave}>
        {FAVORITE_WORDS.save}
      </Button>
      <Button variant="muted-link" onClick={onCancelEdit}>
        {FAVORITE_WORDS.cancel}
      </Button>
    </>
  );
}

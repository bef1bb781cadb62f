/*
 * Draws the list of favourites together with the dialogs for adding, deleting and sharing them.
 * The rows and the loading flags come from the shared store, while the component itself only
 * remembers which dialog is open and for which favourite. `FavoriteGroups` reports a choice
 * through its callbacks, so each dialog exists once here and not in every row. Additions and
 * deletions are handed to functions that work on the stores, and saved permissions cause the whole
 * list to be read again.
 */
import {
  deleteFavoriteQuestion,
  FAVORITE_WORDS,
  MEDIA_CONFIRM,
} from '@velmora/core/media-editor/favorite/favorite-words';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { addFavorite, removeFavorite } from '@velmora/hooks/media-editor/favorite/favorite-changes';
import { loadFavorites } from '@velmora/hooks/media-editor/favorite/favorite-reads';
import { useFavoriteList } from '@velmora/hooks/media-editor/favorite/use-favorite-list';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useFocusAfterRemoval } from '@velmora/ui/button/use-focus-after-removal';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { Spinner } from '@velmora/ui/status/spinner';
import { useState } from 'react';
import { MediaPermissionWindow } from '../group/media-permission-window';
import { NameDialog } from '../group/name-dialog';
import { EmptyNote } from '../group/empty-note';
import { FavoriteGroups } from './favorite-groups';
import { useFavoritesRead } from './use-favorites-read';
import { useWorkOfferingName } from './use-work-offering-name';

/** The 蒐藏庫 tab, with the folders for assets. */
export function FavoriteTab() {
  const work = useAssetWork();
  const favorites = useFavoriteList(work.favorites, (list) => list.favorites);
  const hasLoaded = useFavoriteList(work.favorites, (list) => list.hasLoaded);
  const isLoading = useFavoriteList(work.favorites, (list) => list.isLoading);
  const read = useFavoritesRead();
  // Gives the `AssetWork` for additions. Deletions use the plain `work`, because they have no
  // typed text that could be lost.
  const workOfferingName = useWorkOfferingName();
  const [isAdding, setAdding] = useState(false);
  const [deletingId, setDeletingId] = useState<string | null>(null);
  // The address that the permission window is opened for, or null while the window is closed.
  const [permissions, setPermissions] = useState<string | null>(null);
  // A deletion removes the button that was used for it, so the focus moves to the add button when
  // the number of favourites drops.
  const addButton = useFocusAfterRemoval(favorites.length);
  // Looked up in the current list at each render, so the question shows the present name even if
  // it was changed elsewhere. If the favourite leaves the list meanwhile, this becomes undefined
  // and the dialog closes.
  const deleting = favorites.find(({ id }) => id === deletingId);

  const list = () => {
    // Rows that are already held stay visible even if the latest read failed. Only an empty list
    // reaches `EmptyNote`, which uses `read` to tell a failure from a list that really has no
    // rows.
    if (favorites.length > 0) {
      return <FavoriteGroups onOpenPermissions={setPermissions} onDelete={setDeletingId} />;
    }
    return <EmptyNote read={read} none={FAVORITE_WORDS.empty} hint={FAVORITE_WORDS.emptyHint} />;
  };

  // With three favourites and a read in progress, the condition below is false, so the list stays.
  // With none, the same read shows the loading line.
  return (
    <div className="mx-auto flex min-h-full max-w-4xl flex-col gap-4 p-4">
      {/* Reading again keeps the list on the screen, and with it a name that is being typed. */}
      {!hasLoaded || (isLoading && favorites.length === 0) ? (
        <p role="status" className="m-auto flex items-center gap-2 text-muted">
          <Spinner size="5" tone="quiet" />
          {FAVORITE_WORDS.loading}
        </p>
      ) : (
        <>
          <Button ref={addButton} variant="outline" className="self-end" onClick={() => setAdding(true)}>
            <Icon name="plus" />
            {FAVORITE_WORDS.add}
          </Button>
          {list()}
        </>
      )}

      {isAdding && (
        <NameDialog
          title={FAVORITE_WORDS.add}
          placeholder={FAVORITE_WORDS.namePlaceholder}
          onCancel={() => setAdding(false)}
          onConfirm={(name) => {
            // Unmounts the dialog before the request is sent, and the typed text goes with it.
            // From here on only the argument `name` holds it, so the next line binds it to the
            // work that reports errors.
            setAdding(false);
            void addFavorite(workOfferingName(name), name);
          }}
        />
      )}
      <ConfirmDialog
        open={deleting !== undefined}
        danger
        title={FAVORITE_WORDS.deleteTitle}
        message={deleting && deleteFavoriteQuestion(deleting.name)}
        confirmLabel={MEDIA_CONFIRM}
        onCancel={() => setDeletingId(null)}
        onConfirm={() => {
          // This does not change `deleting` in the running callback, so the next line still has
          // the favourite that was confirmed.
          setDeletingId(null);
          if (deleting) void removeFavorite(work, deleting.id);
        }}
      />
      {permissions !== null && (
        <MediaPermissionWindow
          address={permissions}
          emptyNote={FAVORITE_WORDS.noGrants}
          moveNote={FAVORITE_WORDS.moveNote}
          onSaved={() => void loadFavorites(work)}
          onClose={() => setPermissions(null)}
        />
      )}
    </div>
  );
}

/*
 * Lists the favorites in titled groups and controls which one is being renamed. The edit is kept
 * here and not in the rows, so that starting one in a second row ends the first. Each row gets the
 * edit only if the id matches, and reports typing, saving and cancelling back. When an edit ends,
 * its id is remembered so that the row can take the focus again.
 */
import { useLostWordsToast } from '@velmora/app-shared/toast/use-lost-words-toast';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { FAVORITE_WORDS } from '@velmora/core/media-editor/favorite/favorite-words';
import { mediaGroups } from '@velmora/core/media-editor/media-groups';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { renameFavorite } from '@velmora/hooks/media-editor/favorite/favorite-changes';
import { useFavoriteList } from '@velmora/hooks/media-editor/favorite/use-favorite-list';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useState } from 'react';
import { MediaGroupHeading } from '../group/media-group-heading';
import { FavoriteRow, isRenamed, type FavoriteRename } from './favorite-row';
import { useWorkOfferingName } from './use-work-offering-name';

export interface FavoriteGroupsProps {
  onOpenPermissions(address: string): void;
  onDelete(id: string): void;
}

export function FavoriteGroups({ onOpenPermissions, onDelete }: FavoriteGroupsProps) {
  const work = useAssetWork();
  const favorites = useFavoriteList(work.favorites, (list) => list.favorites);
  const workOfferingName = useWorkOfferingName();
  const offerLostWords = useLostWordsToast();
  const [rename, setRename] = useState<FavoriteRename | null>(null);
  // The row whose edit ended last, or null while a name is being edited.
  const [editedId, setEditedId] = useState<string | null>(null);

  /** Only one row is renamed at a time. */
  const startRename = ({ id, name }: Favorite) => {
    // Opening a second row discards the first edit, so its text is offered for copying. An edit
    // from "Trips" to "Trips 2" offers "Trips 2". An input that is empty, or that differs only by
    // spaces around the name, offers nothing.
    const words = rename?.typed.trim();
    if (words && isRenamed(rename!))
      offerLostWords({ title: FAVORITE_WORDS.notRenamed, words, copyLabel: FAVORITE_WORDS.copyName });
    // Cleared so that the row edited earlier doesn't claim the focus.
    setEditedId(null);
    setRename({ id, opened: name, typed: name });
  };
  // Shared by saving and cancelling, since both give the focus back to the same row.
  const endRename = () => {
    setEditedId(rename?.id ?? null);
    setRename(null);
  };
  // The row closes at once and doesn't wait for the request. An unchanged name sends none and just
  // ends the edit.
  const save = () => {
    if (rename && isRenamed(rename))
      void renameFavorite(workOfferingName(rename.typed), rename.id, rename.typed);
    endRename();
  };

  return (
    <TooltipBox>
      <div className="flex flex-col gap-6">
        {mediaGroups(favorites).map(({ key, title, items }) => (
          <section key={key}>
            <MediaGroupHeading title={title} />
            <ul className="flex flex-col gap-2">
              {items.map((favorite) => (
                <FavoriteRow
                  key={favorite.id}
                  favorite={favorite}
                  rename={rename?.id === favorite.id ? rename : null}
                  wasEdited={editedId === favorite.id}
                  onType={(typed) => rename && setRename({ ...rename, typed })}
                  onStartEdit={() => startRename(favorite)}
                  onSave={save}
                  onCancelEdit={endRename}
                  onOpenPermissions={onOpenPermissions}
                  onDelete={() => onDelete(favorite.id)}
                />
              ))}
            </ul>
          </section>
        ))}
      </div>
    </TooltipBox>
  );
}

import { mediaGroups } from '@velmora/core/media-editor/media-groups';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { renameFavorite } from '@velmora/hooks/media-editor/favorite/favorite-changes';
import { useFavoriteList } from '@velmora/hooks/media-editor/favorite/use-favorite-list';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useState } from 'react';
import { MediaGroupHeading } from '../group/media-group-heading';
import { FavoriteRow } from './favorite-row';
import { useWorkOfferingName } from './use-work-offering-name';

export interface FavoriteGroupsProps {
  onOpenPermissions(address: string): void;
  onDelete(id: string): void;
}

export function FavoriteGroups({ onOpenPermissions, onDelete }: FavoriteGroupsProps) {
  const work = useAssetWork();
  const favorites = useFavoriteList(work.favorites, (list) => list.favorites);
  const workOfferingName = useWorkOfferingName();
  const [rename, setRename] = useState<{ id: string; name: string } | null>(null);
  const [editedId, setEditedId] = useState<string | null>(null);

  const endRename = () => {
    setEditedId(rename?.id ?? null);
    setRename(null);
  };
  const save = () => {
    if (rename) void renameFavorite(workOfferingName(rename.name), rename.id, rename.name);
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
                  draft={rename?.id === favorite.id ? rename.name : null}
                  wasEdited={editedId === favorite.id}
                  onDraftChange={(name) => setRename({ id: favorite.id, name })}
                  onStartEdit={() => {
                    setEditedId(null);
                    setRename({ id: favorite.id, name: favorite.name });
                  }}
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

/*
 * Lists one group of themes as rows that can be picked, dragged into another order and, by their
 * owner, offered for deletion. The rows are drawn from a steadied copy of the group's order, and
 * dragging works on that same copy, so row indexes match what is on the screen. Nothing is stored
 * here: picking, deleting and the new order all go to the parent through callbacks.
 */
import { cn } from '@velmora/core/look/cn';
import {
  type StyleTheme,
  type ThemeGroup,
  themeIsDraggable,
  themeLabel,
} from '@velmora/core/media-editor/theme/style-theme';
import { DELETE_THEME_LABEL } from '@velmora/core/media-editor/theme/theme-words';
import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { useState } from 'react';
import { MediaGroupHeading } from '../group/media-group-heading';
import { useDragToReorder } from '../picture/use-drag-to-reorder';

export interface ThemeListGroupProps {
  group: ThemeGroup;
  /**
   * May belong to another group, in which case no row here is marked.
   */
  selectedThemeId: string;
  onSelect(id: string): void;
  /**
   * Asks for the deletion and does not carry it out. The name is the label shown in the row.
   */
  onAskDelete(id: string, name: string): void;
  /** Called with the ids of the whole group in their new order. */
  onSaveOrder(ids: string[]): void;
}

/** One group of the 圖像主題 list. Its rows can be sorted by dragging. */
export function ThemeListGroup({
  group,
  selectedThemeId,
  onSelect,
  onAskDelete,
  onSaveOrder,
}: ThemeListGroupProps) {
  // The rows stay in place while the person may be aiming at one of them, except after they have added or dropped a
  // theme themselves.
  const [drops, setDrops] = useState(0);
  // A theme without a `serverId` has not been saved yet.
  const added = group.themes.find(({ serverId }) => serverId === null)?.id;
  // A change of the second argument marks a change made by the person. It goes from `0 undefined`
  // to `0 a` when a theme with the id `a` is added, and to `1 a` after a drop.
  const { items, props } = useSteadyOrder(group.themes, `${drops} ${added}`);
  // Dragging must read the rows as shown, not `group.themes`, whose order may differ while the
  // rows are held in place. An index would then point to another theme.
  const latest = useLatest(items);
  const { draggedIndex, dragOverIndex, dragListeners } = useDragToReorder<StyleTheme>(
    () => latest.read(),
    (themes) => {
      onSaveOrder(themes.map(({ id }) => id));
      // Changes the key above, so that the rows take their new order at once instead of being held
      // in the old one.
      setDrops(drops + 1);
    },
    ({ id }) => id,
  );

  return (
    <section>
      <MediaGroupHeading title={group.title} data-test="theme-list-group-title" />
      <ul {...props} className="flex flex-col gap-1">
        {items.map((theme, index) => {
          const { id, access } = theme;
          const isPicked = id === selectedThemeId;
          // Governs both the attribute and the listeners. A row that cannot be dragged gets no
          // listeners, so it does not take part as a drop target either.
          const isDraggable = themeIsDraggable(group, theme);
          return (
            <li
              key={id}
              data-test="theme-list-row"
              data-row-id={id}
              draggable={isDraggable}
              {...(isDraggable && dragListeners(index))}
              className={cn(
                'group/row relative flex h-8 items-center rounded-md border transition-colors',
                isPicked ? 'border-primary bg-primary-wash' : 'border-transparent hover:bg-surface-hover',
                isDraggable && 'cursor-grab active:cursor-grabbing',
                draggedIndex === index && 'opacity-50',
                dragOverIndex === index && draggedIndex !== index && 'border-dashed border-primary',
              )}
            >
              <button
                type="button"
                aria-pressed={isPicked}
                onClick={() => onSelect(id)}
                className="flex h-full min-w-0 grow cursor-[inherit] items-center gap-2 rounded-md px-2 text-left"
              >
                <span className="flex size-4 shrink-0 items-center text-primary-ink">
                  {isPicked && <Icon name="check" />}
                </span>
                <span className="truncate">{themeLabel(theme)}</span>
              </button>
              {access.is_owner && (
                <IconButton
                  data-test="theme-delete"
                  // When a theme is deleted, the focus moves to the first one that can be deleted.
                  data-focus-key="theme-delete"
                  label={DELETE_THEME_LABEL}
                  tone="danger"
                  className="mr-0.5 hover-tool group-hover/row:hover-tool-shown focus-visible:hover-tool-shown"
                  onClick={() => onAskDelete(id, themeLabel(theme))}
                >
                  <Icon name="trash" />
                </IconButton>
              )}
            </li>
          );
        })}
      </ul>
    </section>
  );
}

/*
 * Shows the designs of a list store as rows under group headings. The list reads the rows and the
 * switching flag from the store, and a press on a row asks the store to open that design. Deleting
 * and changing permissions are only reported to the owner, which shows the dialogs for them. When
 * there are no rows, a note takes the place of the whole list.
 */
import { cn } from '@velmora/core/look/cn';
import type { EditFileRow } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import { editFileName, formatHistoryDate } from '@velmora/core/media-editor/image-editor/edit-file-words';
import { mediaGroups } from '@velmora/core/media-editor/media-groups';
import { rowsOf } from '@velmora/core/async/read';
import { type EditFileList, useEditFileList } from '@velmora/hooks/media-editor/image-editor/edit-file-list';
import { useFirstRowsFirst } from '@velmora/hooks/shared/use-first-rows-first';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { useFocusWhileOff } from '@velmora/ui/button/use-focus-while-off';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { MediaGroupHeading } from '../../group/media-group-heading';
import { ListNote, NO_DESIGNS } from './list-note';

export interface DesignListProps {
  list: EditFileList;
  /** The design that is open in the editor. */
  currentFileId: string | null;
  /**
   * The address is the `access.permissions` value of the row, and a row without one offers no
   * permission button.
   */
  onOpenPermissions(address: string): void;
  /**
   * Receives the whole row rather than its id, because the confirmation shows the name of the
   * design.
   */
  onDelete(file: EditFileRow): void;
}

/** The person's designs, grouped by place: 私人, 分享 or a project. */
export function DesignList({ list, ...acts }: DesignListProps) {
  // The two values are selected separately, so a change elsewhere in the store does not render the
  // list again.
  const files = useEditFileList(list, (state) => state.files);
  const isSwitching = useEditFileList(list, (state) => state.isSwitching);

  const rows = useFirstRowsFirst(rowsOf(files));

  // There can be no rows because the list is still being read or because it is really empty. The
  // note therefore gets the read itself and not just the empty rows.
  if (rows.length === 0) return <ListNote read={files} none={NO_DESIGNS} />;
  return (
    <TooltipBox>
      <div className="flex flex-col gap-4">
        {mediaGroups(rows).map(({ key, title, items }) => (
          <section key={key}>
            <MediaGroupHeading title={title} />
            <ul className="flex flex-col gap-2">
              {items.map((file) => (
                <DesignRow
                  key={file.id}
                  file={file}
                  isSwitching={isSwitching}
                  onOpen={() => void list.getState().open(file.id)}
                  {...acts}
                />
              ))}
            </ul>
          </section>
        ))}
      </div>
    </TooltipBox>
  );
}

/**
 * Takes over the props of the list except the store, so a new callback in DesignListProps reaches
 * the rows through `acts` without further code.
 */
interface DesignRowProps extends Omit<DesignListProps, 'list'> {
  file: EditFileRow;
  /**
   * Disables the open button of every row, not just the pressed one, so that no second design can
   * be picked during a switch. The permission and delete buttons do not depend on it.
   */
  isSwitching: boolean;
  onOpen(): void;
}

/**
 * The `group-hover/design` part works only inside an element with the class `group/design`, which
 * is the row below. Both names must change together. The focus variant shows a tool to keyboard
 * users, who never hover over the row.
 */
const TOOL_CLASS =
  'hover-tool bg-surface-2 group-hover/design:hover-tool-shown focus-visible:hover-tool-shown';

/**
 * The tools are siblings of the open button and lie over its right end. A button may not contain
 * other buttons, and this way a press on a tool does not also open the design.
 */
function DesignRow({
  file,
  currentFileId,
  isSwitching,
  onOpen,
  onOpenPermissions,
  onDelete,
}: DesignRowProps) {
  // A row without a thumbnail gets an empty square of the same size, so the names stay aligned.
  // Without a change date the second line stays empty.
  const { id, thumbnail_url: thumbnail, updated_at: changedAt, access } = file;
  // While no design is open, `currentFileId` is null and no row is marked.
  const isCurrent = id === currentFileId;
  return (
    <li
      data-test="design-row"
      className={cn(
        'group/design relative flex items-center rounded-lg border transition-colors hover:bg-surface-hover',
        isCurrent ? 'border-primary ring-1 ring-primary' : 'border-line',
      )}
    >
      <button
        type="button"
        aria-current={isCurrent || undefined}
        disabled={isSwitching}
        {...useFocusWhileOff({ disabled: isSwitching })}
        onClick={onOpen}
        className="flex min-w-0 grow cursor-pointer items-center gap-3 rounded-lg p-2 text-left disabled:cursor-not-allowed disabled:opacity-60"
      >
        {thumbnail ? (
          <img
            src={thumbnail}
            alt=""
            loading="lazy"
            draggable={false}
            className="size-12 shrink-0 rounded-md bg-surface object-cover"
          />
        ) : (
          <span className="size-12 shrink-0 rounded-md bg-surface" />
        )}
        <span className="min-w-0">
          <span className="block truncate">{editFileName(file)}</span>
          <span className="block truncate text-xs text-muted">
            {changedAt && formatHistoryDate(changedAt)}
          </span>
        </span>
      </button>
      <span className="absolute right-2 flex gap-1">
        {access.permissions && (
          <IconButton
            label="權限"
            data-tip="權限"
            className={TOOL_CLASS}
            onClick={() => onOpenPermissions(access.permissions!)}
          >
            <Icon name="lock" />
          </IconButton>
        )}
        <IconButton
          label="刪除設計"
          data-tip="刪除設計"
          tone="danger"
          className={TOOL_CLASS}
          onClick={() => onDelete(file)}
        >
          <Icon name="trash" />
        </IconButton>
      </span>
    </li>
  );
}

/*
 * Lays out the tab with the person's designs: a fixed row of actions above a scrolling list. The
 * tab holds no state of its own. Each action is passed up to the owner, and the props that only
 * the rows need go through to the list unchanged.
 */
import type { EditFileList } from '@velmora/hooks/media-editor/image-editor/edit-file-list';
import { READING } from '@velmora/core/async/read';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Spinner } from '@velmora/ui/status/spinner';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { PicturePickBox } from '../../picture/picture-pick-box';
import { DesignList, type DesignListProps } from './design-list';
import { ListNote, NO_DESIGNS } from './list-note';
import type { KeepState } from './use-keep-picture';

export interface DesignFilesTabProps extends Omit<DesignListProps, 'list'> {
  /**
   * With null, the tab shows the same note as a list that is still being read, and the actions
   * above it stay usable.
   */
  list: EditFileList | null;
  keepState: KeepState;
  onCreate(): void;
  onKeep(): void;
  onDownload(): void;
}

/** The 設計 tab. */
export function DesignFilesTab({
  list,
  keepState,
  onCreate,
  onKeep,
  onDownload,
  ...rows
}: DesignFilesTabProps) {
  return (
    <>
      <div className="flex shrink-0 items-center gap-1 p-3">
        <PicturePickBox data-focus-key="create-design" onClick={onCreate}>
          建立新的設計
        </PicturePickBox>
        <KeepButton state={keepState} onClick={onKeep} />
        <Tooltip content="下載">
          <IconButton label="下載" onClick={onDownload}>
            <Icon name="download" />
          </IconButton>
        </Tooltip>
      </div>
      <div className="min-h-0 grow overflow-y-auto px-3 pb-3">
        {list ? <DesignList list={list} {...rows} /> : <ListNote read={READING} none={NO_DESIGNS} />}
      </div>
    </>
  );
}

/**
 * These words are both the tooltip and the accessible name of the button, so its name changes with
 * the state. Code that looks the button up by 永久保存 finds it only while it is idle.
 */
const KEEP_WORDS: Record<KeepState, string> = {
  idle: '永久保存',
  saving: '保存中...',
  saved: '已永久保存',
};

/**
 * Only 'saving' disables the button. In the 'saved' state a press still reaches onClick, and
 * useKeepPicture ignores it because the state is not 'idle'.
 */
function KeepButton({ state, onClick }: { state: KeepState; onClick(): void }) {
  return (
    <DisabledTooltip content={KEEP_WORDS[state]}>
      <IconButton label={KEEP_WORDS[state]} disabled={state === 'saving'} onClick={onClick}>
        {state === 'saving' ? (
          <Spinner size="4" tone="quiet" />
        ) : state === 'saved' ? (
          <Icon name="check" className="text-success-ink" />
        ) : (
          <Icon name="bookmark" />
        )}
      </IconButton>
    </DisabledTooltip>
  );
}

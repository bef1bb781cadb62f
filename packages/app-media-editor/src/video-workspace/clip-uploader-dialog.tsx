/*
 * Takes video files from a drop or from the file picker and passes on as many as there is room
 * for. Both ways end in `take`, which hands over the clips that fit, tells the person about the
 * rest and closes the dialog. A drop is first sorted by kind, because it can contain any sort of
 * file.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { cn } from '@velmora/core/look/cn';
import { splitUploadPicks } from '@velmora/core/media-editor/media-file-kinds';
import { pictureRoom } from '@velmora/core/media-editor/picture-pick';
import { leftOutWords, roomForFilesWords } from '@velmora/core/media-file/file-words';
import { leftTheArea } from '@velmora/ui/drag/use-drop-zone';
import { Icon } from '@velmora/ui/button/icon';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { type DragEvent, useState } from 'react';

export interface ClipUploaderDialogProps {
  /**
   * `current` counts the clips chosen before this dialog opened; the files picked here are not yet
   * in it.
   */
  limits: { max: number; current: number };
  /** Called with no more clips than there is room for. */
  onPick(clips: File[]): void;
  onClose(): void;
}

/** The dialog 選擇影片. Clips can be chosen or dropped. */
export function ClipUploaderDialog({ limits: { max, current }, onPick, onClose }: ClipUploaderDialogProps) {
  const tellLeftOut = useRefusalToast();
  const [isOver, setOver] = useState(false);
  const room = pictureRoom(max, current);
  const isFull = room === 0;

  const take = (clips: readonly File[]) => {
    // Without clips the dialog stays open, for instance after a cancelled choice or a drop of
    // pictures only.
    if (clips.length === 0) return;
    // With room for 2 and 5 clips, the first 2 are passed on and the last 3 are reported. With no
    // room `onPick` is not called at all, and `slice(0)` reports all of them.
    if (!isFull) onPick(clips.slice(0, room));
    tellLeftOut(leftOutWords(clips.slice(room), roomForFilesWords(room)));
    onClose();
  };
  const dragOver = (event: DragEvent) => {
    // Browsers refuse a drop on an element unless this event is cancelled.
    event.preventDefault();
    setOver(true);
  };

  return (
    <ModalShell
      title="選擇影片"
      widthClass="max-w-md"
      closesOnBackdrop
      onClose={onClose}
      footer={
        <p className="mr-auto text-sm text-muted">
          {`已選擇 ${current} / ${max} 部影片`}
          {isFull && <span className="text-warning-ink">（已達上限）</span>}
        </p>
      }
    >
      <label
        data-test="clip-drop-zone"
        className={cn(
          'flex cursor-pointer flex-col items-center gap-1 rounded-lg border border-dashed border-edge px-4 py-10 text-center transition-colors hover:bg-surface-hover',
          'has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-primary',
          isOver && 'border-primary bg-primary-wash',
          isFull && 'cursor-not-allowed opacity-50',
        )}
        onDragEnter={dragOver}
        onDragOver={dragOver}
        onDragLeave={(event) => leftTheArea(event) && setOver(false)}
        onDrop={(event) => {
          // Keeps the browser from opening the dropped file in place of the page.
          event.preventDefault();
          // A drop sends no leave event, so the highlight has to be removed here.
          setOver(false);
          const { pictures, clips, others } = splitUploadPicks(event.dataTransfer.files);
          // Files of another kind are reported apart from clips without room, as the reason is a
          // different one.
          tellLeftOut(leftOutWords([...pictures, ...others], '這裡只能加入影片。'));
          take(clips);
        }}
      >
        <Icon name="film" className="text-2xl text-muted" />
        <span className="font-semibold">{isFull ? '已達上限' : '上傳影片'}</span>
        <span>點擊選擇或拖曳檔案到此處</span>
        <span className="text-xs text-muted">支援 MP4、MOV、WebM</span>
        <input
          type="file"
          multiple
          accept="video/*"
          className="sr-only"
          onChange={({ currentTarget }) => {
            // Copied into an array before the input is cleared, because clearing also empties its
            // list of files.
            const picked = [...(currentTarget.files ?? [])];
            // Otherwise the browser would report no change if the same clip is picked again.
            currentTarget.value = '';
            take(picked);
          }}
        />
      </label>
    </ModalShell>
  );
}

/*
 * Lets a person add, replace, remove, reorder and view the pictures of a field. The stored value
 * stays with the caller: each change is computed as a new value and handed to onChange, and the
 * tiles are drawn again from the value that comes back. Picked files go from the asset picker to
 * the upload hook, whose unfinished uploads are drawn as extra tiles after the stored pictures.
 * Stored and pending pictures together decide which buttons appear and how many pictures are
 * reported as held when the picker opens.
 */
import { cn } from '@velmora/core/look/cn';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import {
  MOST_FIELD_PICTURES,
  pickedPictures,
  picturePickRequest,
  valueAfterMove,
  valueAfterRemove,
} from '@velmora/core/custom-table/field-input/picture-values';
import { PICTURE_FIELD_WORDS } from '@velmora/core/custom-table/field-input/picture-words';
import { rowKeys } from '@velmora/core/form/row-keys';
import { AWAITS_BLOCKS } from '@velmora/core/web/document/late-blocks';
import { IMAGE_FILE_ACCEPT } from '@velmora/core/media-file/picture-file-kinds';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import { StatusText } from '@velmora/ui/form/status-text';
import { useState } from 'react';
import { UploadingPictureTile } from '../../../asset-picker/uploading-picture-tile';
import { useAssetPickerBox } from '../../../asset-picker/use-asset-picker-box';
import { usePictureFieldUploads } from '../../use-picture-field-uploads';
import { EditablePicture } from './editable-picture';
import { PictureLightbox } from './picture-lightbox';
import { PICTURE_ROW_CLASS, tileSizeClass } from './picture-thumb';

interface PictureEditorProps {
  field: CustomTableField;
  value: unknown;
  inGrid?: boolean;
  onChange: (value: unknown) => void;
}

/** The pictures of a field that the person may change. */
export function PictureEditor({ field, value, inGrid = false, onChange }: PictureEditorProps) {
  // The hook gets the same onChange as the edits below, so uploads and edits write to one value.
  const { pending, isPreparing, error, take } = usePictureFieldUploads(field, value, onChange);
  const picker = useAssetPickerBox();
  const [shownIndex, setShownIndex] = useState<number | null>(null);
  const pictures = pickedPictures(field, value);
  // Keys come from the addresses and not from the positions, so a tile keeps its DOM element when
  // its picture moves. The drag list gets the same array, so keys[index] must belong to
  // pictures[index].
  const keys = rowKeys(pictures.map(({ url }) => url));
  // The plus button is a drop target too. It passes pictures.length as its position, so with three
  // pictures a drop there aims at position 3, behind the last one.
  const drag = useDragList(
    {
      axis: 'x',
      nested: true,
      onDrop(from, to) {
        // A move that yields no new value is not reported, so such a drop does not count as a
        // change.
        const moved = valueAfterMove(field, value, from, to);
        if (moved) onChange(moved);
      },
    },
    keys,
  );

  // Uploads under way take up places as well. With three stored pictures and two pending ones the
  // count is 5, and the plus button stays only while that is below MOST_FIELD_PICTURES. Counting
  // stored pictures alone would offer places that are already taken.
  const heldCount = pictures.length + pending.length;
  const isUploading = pending.length > 0 || isPreparing;
  // A first upload already hides the large pick button, because its tile stands there instead.
  const isEmpty = pictures.length === 0 && !isUploading;
  // Only uploads count as unsaved here. Moves and removals have already gone to the caller through
  // onChange.
  useUnsavedForm({ hasUnsaved: isUploading, words: () => '' });
  const sizeClass = tileSizeClass(inGrid);
  // Serves the empty field, the plus button and the replacing of a picture. The count is read at
  // the press, so the request knows of uploads that are still running.
  const pick = () => void picker.ask(picturePickRequest(field, heldCount), IMAGE_FILE_ACCEPT).then(take);

  // Undefined instead of false makes React leave the attribute out, so its mere presence can mean
  // that uploads are running.
  return (
    <div {...{ [AWAITS_BLOCKS]: isUploading || undefined }} className="flex flex-col gap-1">
      <div className={PICTURE_ROW_CLASS}>
        {pictures.map((picture, index) => (
          <EditablePicture
            key={keys[index]}
            picture={picture}
            index={index}
            length={pictures.length}
            isOneOfMany={field.is_multiple}
            drag={drag}
            inGrid={inGrid}
            onOpen={() => setShownIndex(index)}
            onReplace={pick}
            onRemove={() => onChange(valueAfterRemove(field, value, index))}
          />
        ))}
        {pending.map(({ name, preview, status, progress }, at) => (
          <UploadingPictureTile
            key={at}
            name={name}
            preview={preview}
            uploading={status === 'uploading'}
            progress={progress}
            sizeClass={sizeClass}
          />
        ))}
        {isPreparing && (
          <UploadingPictureTile
            name={PICTURE_FIELD_WORDS.add}
            preview={null}
            uploading
            sizeClass={sizeClass}
          />
        )}
        {isEmpty && (
          <Button
            variant="outline"
            size={inGrid ? 'toolbar' : undefined}
            className="border-dashed"
            onClick={pick}
          >
            <Icon name="image" />
            {PICTURE_FIELD_WORDS.pick}
          </Button>
        )}
        {!isEmpty && field.is_multiple && heldCount < MOST_FIELD_PICTURES && (
          <button
            type="button"
            aria-label={PICTURE_FIELD_WORDS.add}
            onClick={pick}
            onDragOver={(event) => drag.overEnd(event, pictures.length)}
            onDrop={drag.drop}
            className={cn(
              'flex shrink-0 cursor-pointer items-center justify-center rounded-md border border-dashed border-edge text-muted transition-colors hover:bg-surface-hover hover:text-ink',
              sizeClass,
            )}
          >
            <Icon name="plus" />
          </button>
        )}
      </div>
      {error !== null && (
        <StatusText tone="error" size="xs" role="alert">
          {error}
        </StatusText>
      )}
      {picker.box}
      <PictureLightbox pictures={pictures} index={shownIndex} onIndex={setShownIndex} />
    </div>
  );
}

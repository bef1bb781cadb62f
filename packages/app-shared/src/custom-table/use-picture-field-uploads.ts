import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { usePictureFieldPicks } from '@velmora/hooks/custom-table/use-picture-field-picks';
import { usePickedUploadsParts } from '../conversation/send-box/attachments/use-send-box-attachments';

/** Lets the person pick pictures for a 圖片 field. New files are uploaded as permanent assets. */
export const usePictureFieldUploads = (
  field: CustomTableField,
  value: unknown,
  onChange: (value: unknown) => void,
) => usePictureFieldPicks(usePickedUploadsParts(), field, value, onChange);

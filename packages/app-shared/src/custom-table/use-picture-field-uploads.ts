import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { usePictureFieldPicks } from '@velmora/hooks/custom-table/use-picture-field-picks';
import { usePickedUploadsEnvironment } from '../conversation/send-box/attachments/use-send-box-attachments';

/** The picks of a 圖片 field, whose new files are uploaded as the person's permanent assets. */
export const usePictureFieldUploads = (
  field: CustomTableField,
  value: unknown,
  onChange: (value: unknown) => void,
) => usePictureFieldPicks(usePickedUploadsEnvironment(), field, value, onChange);

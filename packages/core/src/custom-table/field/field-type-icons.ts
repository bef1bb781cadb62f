import type { IconName } from '../../look/icons';
import type { CustomTableFieldType } from './field-type';
import { isKnownFieldType } from './field-type-traits';

const ICON_OF_TYPE: Record<CustomTableFieldType, IconName> = {
  string: 'text',
  number: 'hash',
  datetime: 'calendar',
  checkbox: 'checkSquare',
  url: 'globe',
  email: 'mail',
  phone: 'phone',
  select: 'tag',
  user: 'person',
  picture: 'image',
  relation: 'link',
  created_at: 'clock',
  updated_at: 'clock',
  created_by: 'person',
  row_id: 'hash',
  rollup: 'combine',
  formula: 'sigma',
};

/** The icon before a field's name. The title of a row has the icon of a text field. */
export const fieldTypeIcon = (type: string | undefined): IconName =>
  type !== undefined && isKnownFieldType(type) ? ICON_OF_TYPE[type] : 'text';

/*
 * Shows a read-only notice, so it takes the field alone, without a value or onChange. The
 * description appears if content is null or undefined; an empty content still wins over it.
 */
import { Icon } from '@velmora/ui/button/icon';
import { Alert } from '@velmora/ui/modal/alert';
import type { FieldProps } from './field-props';

/** Text of the node type between its fields. */
export function NoticeField({ field: { content, description } }: Pick<FieldProps, 'field'>) {
  return (
    <Alert className="flex gap-2">
      <Icon name="info" className="mt-0.5 shrink-0 self-start text-base text-primary-ink" />
      <span className="min-w-0 break-words whitespace-pre-wrap">{content ?? description}</span>
    </Alert>
  );
}

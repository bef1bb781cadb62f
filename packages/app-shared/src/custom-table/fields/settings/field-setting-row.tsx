import { cn } from '@velmora/core/look/cn';
import type { ReactNode } from 'react';

export interface FieldSettingRowProps {
  /** Empty for a control that has its own label. It is still aligned with the others. */
  title: string;
  /** `start` is for controls with more than one line. */
  align?: 'center' | 'start';
  children: ReactNode;
}

/** One setting in a field's card. All titles are in one column, with the controls beside or under them. */
export function FieldSettingRow({ title, align = 'center', children }: FieldSettingRowProps) {
  return (
    <div className={cn('flex flex-wrap gap-x-3 gap-y-1', align === 'start' ? 'items-start' : 'items-center')}>
      <span className={cn('w-20 shrink-0 text-xs text-muted', align === 'start' && 'pt-2.5')}>{title}</span>
      <div className="flex min-w-0 flex-1 basis-48 flex-wrap items-center gap-2">{children}</div>
    </div>
  );
}

/** All selects with the settings of a field have this width. */
export const SETTING_SELECT_CLASS = 'w-60 max-w-full';

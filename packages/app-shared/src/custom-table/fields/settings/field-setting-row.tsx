import { cn } from '@velmora/core/look/cn';
import type { ReactNode } from 'react';

export interface FieldSettingRowProps {
  /** Empty for a control that names itself, which then stands in line with the others. */
  title: string;
  /** `start` is for controls that are taller than one line. */
  align?: 'center' | 'start';
  children: ReactNode;
}

/** One setting in the drawer of a field's card: the titles stand in one column, the controls beside or under them. */
export function FieldSettingRow({ title, align = 'center', children }: FieldSettingRowProps) {
  return (
    <div className={cn('flex flex-wrap gap-x-3 gap-y-1', align === 'start' ? 'items-start' : 'items-center')}>
      <span className={cn('w-20 shrink-0 text-xs text-muted', align === 'start' && 'pt-2.5')}>{title}</span>
      <div className="flex min-w-0 flex-1 basis-48 flex-wrap items-center gap-2">{children}</div>
    </div>
  );
}

/** The width that the lists of choices share. */
export const SETTING_SELECT_CLASS = 'w-60 max-w-full';

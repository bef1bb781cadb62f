import { cn } from '@velmora/core/look/cn';
import type { ReactNode } from 'react';
import { useFieldDrop, type FieldDropOptions } from './use-field-drop';

/** The element around a field's control. Data can be dropped on it, and it is highlighted during a drag. */
export function FieldDropBox({ children, ...options }: FieldDropOptions & { children: ReactNode }) {
  const { droppable, activeDrop, box, listeners } = useFieldDrop(options);
  return (
    <div
      {...listeners}
      ref={box}
      data-test="field-drop"
      className={cn(
        'rounded-md',
        droppable && 'outline-2 outline-offset-2 outline-primary outline-dashed',
        activeDrop && 'bg-primary-wash outline-solid',
      )}
    >
      {children}
    </div>
  );
}

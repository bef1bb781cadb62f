/*
 * Shows one label that is both the drop area and the button for a hidden file input. A dropped
 * file and a picked file both end in `onTake`, and the parent gives back the name, the size and
 * the busy state to show. The only state kept here is whether something is being dragged over the
 * area.
 */
import { cn } from '@velmora/core/look/cn';
import type { BuiltinField } from '@velmora/core/custom-table/table/builtin-names';
import { importDropHint, TRANSFER_WORDS } from '@velmora/core/custom-table/transfer/transfer-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Icon } from '@velmora/ui/button/icon';
import { useState, type DragEvent } from 'react';

interface ImportDropTargetProps {
  /** Empty if no file is chosen. */
  fileName: string;
  /** The size as text. */
  fileSize: string;
  /** True while the file is being checked. */
  busy: boolean;
  maxKb: number | null;
  names: Readonly<Record<BuiltinField, string>>;
  onTake: (file: File | null) => void;
}

/** Takes the file for an import. It can be chosen or dropped. */
export function ImportDropTarget({ fileName, fileSize, busy, maxKb, names, onTake }: ImportDropTargetProps) {
  const [isDragging, setIsDragging] = useState(false);
  const isHolding = fileName !== '';

  // The browser refuses a drop unless these events are cancelled, so without `preventDefault` the
  // drop handler would not run.
  const dragOver = (event: DragEvent) => {
    event.preventDefault();
    setIsDragging(true);
  };

  return (
    <label
      className={cn(
        'flex cursor-pointer items-center gap-3 rounded-lg border p-3 transition-colors',
        'has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-primary',
        dropClassOf(isDragging, isHolding),
      )}
      onDragEnter={dragOver}
      onDragOver={dragOver}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        // The event also fires when the pointer moves onto a child of the label. `relatedTarget`
        // is the element that is entered, so the highlight ends only outside the label. It can be
        // null, for which `contains` returns false.
        if (!currentTarget.contains(relatedTarget as Node | null)) setIsDragging(false);
      }}
      onDrop={(event) => {
        // Otherwise the browser would open the dropped file in place of the page.
        event.preventDefault();
        // No leave event follows a drop, so the highlight has to end here.
        setIsDragging(false);
        // Of several files the first one is taken. Dragged text has no file and gives null. The
        // `accept` list of the input does not apply here, so the file can be of another type.
        onTake(event.dataTransfer.files[0] ?? null);
      }}
    >
      <span
        className={cn(
          'flex size-9 shrink-0 items-center justify-center rounded-md',
          isHolding ? 'bg-primary text-white' : 'bg-surface text-muted',
        )}
      >
        <Icon name={isHolding ? 'file' : 'upload'} />
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate text-sm font-semibold">
          {toVisibleText(fileName) || TRANSFER_WORDS.pickFile}
        </span>
        <span className="block text-xs text-muted">{importDropHint(isHolding, fileSize, maxKb, names)}</span>
      </span>
      {busy && <span className="shrink-0 text-xs text-muted">{TRANSFER_WORDS.checking}</span>}
      <input
        type="file"
        accept="text/csv,.csv"
        className="sr-only"
        onChange={({ currentTarget }) => {
          // Has to be read before the value is cleared, because clearing it also empties the list
          // of files.
          const file = currentTarget.files?.[0] ?? null;
          // Otherwise the browser would report no change if the same file is picked again.
          currentTarget.value = '';
          onTake(file);
        }}
      />
    </label>
  );
}

/**
 * Dragging goes before holding: (true, true) gives the highlight, (false, true) the solid border
 * and (false, false) the dashed one.
 */
export function dropClassOf(isDragging: boolean, isHolding: boolean): string {
  if (isDragging) return 'border-primary bg-primary-wash';
  return isHolding ? 'border-edge bg-surface-4' : 'border-dashed border-edge hover:border-ink';
}

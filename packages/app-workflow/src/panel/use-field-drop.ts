/*
 * Turns a release of the pointer over a field into a new field value. The carried text comes from
 * the shared drag store, and the listeners track whether the pointer is over the field. On
 * release, the handler loads the editor helpers, works out the new value and hands it to
 * `onChange`. It also leaves a note in a ref, which the effect picks up once the new value is
 * rendered, to select the inserted text.
 */
import type { selectDroppedOnceDrawn } from '@velmora/core/web/code/editor-drop';
import {
  dropInto,
  dropIntoCode,
  pieceAt,
  withoutBraces,
} from '@velmora/core/workflow/node-form/expression/expression-drops';
import { bodyOf, isExpression } from '@velmora/core/workflow/node-form/expression/expression-value';
import { isPicked, insertsWithoutBraces } from '@velmora/core/workflow/node-form/field-kinds';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useEffect, useRef, useState, type PointerEvent } from 'react';
import { useStore } from 'zustand';
import { useFieldDrag } from './field-drag-context';

export interface FieldDropOptions {
  kind: string;
  value: unknown;
  allowsExpression: boolean;
  disabled: boolean;
  onChange: (next: unknown) => void;
}

interface Dropped {
  value: string;
  /** The position of the inserted text in the new input. */
  from: number;
  piece: string;
  selectDroppedOnceDrawn: typeof selectDroppedOnceDrawn;
}

/** Lets a field accept dropped data. Put `box` and the listeners on the element around its control. */
export function useFieldDrop(options: FieldDropOptions) {
  const { kind, value, allowsExpression, disabled } = options;
  const latest = useLatest(options);
  const isMounted = useIsMounted();
  const drag = useFieldDrag();
  const [isOver, setIsOver] = useState(false);
  const [box, setBox] = useState<HTMLElement | null>(null);
  const dropped = useRef<Dropped | null>(null);

  // A field that allows no Expression still accepts data if its kind takes the text without
  // braces.
  const acceptsData = !disabled && (allowsExpression || insertsWithoutBraces(kind));
  const isCarrying = useStore(drag, ({ text }) => text !== '');
  const droppable = isCarrying && acceptsData;

  useEffect(() => {
    const drop = dropped.current;
    if (!drop) return;
    const forget = () => {
      dropped.current = null;
    };
    // The field holds another value than the dropped one, so the noted position no longer applies
    // and the note is discarded.
    if (drop.value !== value) return forget();
    return drop.selectDroppedOnceDrawn(box, drop.from, drop.piece, forget);
  }, [box, value]);

  async function handleDrop({ target, clientX: x, clientY: y }: PointerEvent) {
    // Read before the import is awaited, because the drag store may have changed by the time it
    // resolves.
    const { text: carried } = drag.getState();
    if (!isOver || !acceptsData || carried === '') return;
    setIsOver(false);

    // A failed import gives null. The drop still goes through, but with `from` as null and without
    // a selection afterwards.
    const drops = await import('@velmora/core/web/code/editor-drop').catch(() => null);
    // The field may have changed since the last render.
    const now = latest.read();
    if (!isMounted() || now.disabled || now.kind !== kind) return;

    const editor = drops?.editorFor(box, target as Element) ?? null;
    const from = drops?.caretAt(editor, { x, y }) ?? null;
    const isBare = insertsWithoutBraces(kind);
    // The data is inserted into the visible text, because an incomplete number or JSON text is not saved yet.
    const shown = editor?.state.doc.toString();
    // A picked field with a fixed value starts from empty text, so the drop replaces the choice
    // instead of being added to it.
    const text = isPicked(kind) && !isExpression(now.value) ? '' : (shown ?? bodyOf(now.value));
    const next = isBare ? dropIntoCode(shown ?? now.value, carried, from) : dropInto(text, carried, from);

    if (drops && from !== null) {
      const piece = isBare ? withoutBraces(carried) : pieceAt(text, carried, from);
      // Must be set before `onChange`, because the effect that runs for the new value finds
      // nothing to select while the ref is empty.
      dropped.current = { value: next, from, piece, selectDroppedOnceDrawn: drops.selectDroppedOnceDrawn };
    }
    now.onChange(next);
  }

  return {
    droppable,
    activeDrop: droppable && isOver,
    box: setBox,
    listeners: {
      onPointerEnter: () => setIsOver(true),
      onPointerLeave: () => setIsOver(false),
      onPointerUp: (event: PointerEvent) => void handleDrop(event),
    },
  };
}

import { cn } from '@velmora/core/look/cn';
import {
  eraseDigit,
  FRESH_TYPING,
  type Segments,
  type SegmentTyping,
  type TypedSegments,
} from '@velmora/core/datetime/segment-typing';
import { BOX_CLASS_PLAIN, BOX_FOCUS_INSIDE_CLASS, BOX_PADDING_CLASS } from '@velmora/core/form/box-look';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { Fragment, useRef, useState, type FocusEvent, type KeyboardEvent, type MouseEvent } from 'react';
import { Icon } from '../button/icon';
import { focusLeaves } from '../focus-leaves';

const SEGMENTED_FIELD_CLASS = cn(
  BOX_CLASS_PLAIN,
  BOX_PADDING_CLASS,
  BOX_FOCUS_INSIDE_CLASS,
  'group/field flex min-w-0 cursor-text grow items-center pl-2',
);

const SEGMENT_CLASS =
  'rounded-sm px-0.5 tabular-nums caret-transparent outline-none data-placeholder:text-muted focus:bg-primary-wash focus:text-primary-ink';

const CLEAR_CLASS =
  '-mr-1 ml-auto inline-flex size-5 shrink-0 cursor-pointer items-center justify-center rounded-sm text-muted transition-colors hover:text-ink';

/** How the parts of a value are typed, shown and read by screen readers. */
export interface SegmentRules<Part extends string, Value> {
  parts: readonly Part[];
  separator: string;
  labels: Readonly<Record<Part, string>>;
  segmentsOf(value: Value | null): Segments<Part>;
  /** Returns the value, once all parts are typed. */
  valueOf(segments: Segments<Part>): Value | null;
  isSame(a: Value | null, b: Value | null): boolean;
  textOf(part: Part, segments: Segments<Part>): string;
  rangeOf(part: Part, segments: Segments<Part>): { min: number; max: number };
  spoken(part: Part, number: number): string;
  type(part: Part, digit: number, segments: Segments<Part>, typing: SegmentTyping): TypedSegments<Part>;
  step(part: Part, direction: -1 | 1, segments: Segments<Part>): Segments<Part>;
  /**
   * Returns the parts with the likely meaning of an incomplete `part`, such as the year 2026 for 26. Null if the typed
   * text has no likely meaning yet.
   */
  completed?(part: Part, segments: Segments<Part>): Segments<Part> | null;
  /** Returns the parts after the person has typed in `part` and left it. Null if the typed text must be discarded. */
  afterLeaving?(part: Part, segments: Segments<Part>): Segments<Part> | null;
}

/** The props of the inputs for dates and for times. */
export interface SegmentFieldProps<Value> {
  value: Value | null;
  /** The first value if the arrow keys are used in an empty part. */
  placeholder: Value;
  /**
   * Called with every complete value, even if the person is still typing: while they type the 15th, this is first the
   * 1st.
   */
  onChange?: (value: Value | null) => void;
  /** Called when the × button is pressed. The field is empty once its `value` is null. */
  onClear?: () => void;
}

interface OwnProps<Part extends string, Value> extends SegmentFieldProps<Value> {
  rules: SegmentRules<Part, Value>;
  clearLabel: string;
  clearClassName?: string;
}

/** An input whose value has several parts. Each is a number that handles its own keys. */
export function SegmentField<Part extends string, Value>({
  rules,
  value,
  placeholder,
  onChange,
  onClear,
  clearLabel,
  clearClassName,
}: OwnProps<Part, Value>) {
  const [segments, setSegments] = useState(() => rules.segmentsOf(value));
  // The last value that was reported or received. If the owner only returns it, the typing is not disturbed.
  const [shown, setShown] = useState(value);
  const typing = useRef<Partial<Record<Part, SegmentTyping>>>({});
  const beforeTyping = useRef(value);

  if (!rules.isSame(value, shown)) {
    setShown(value);
    if (value || rules.valueOf(segments)) setSegments(rules.segmentsOf(value));
  }

  const report = (next: Value | null) => {
    setShown(next);
    onChange?.(next);
  };

  const take = (next: Segments<Part>, completed: Segments<Part> | null = next) => {
    setSegments(next);
    const complete = completed && rules.valueOf(completed);
    if (complete) report(complete);
  };
  const takeTyped = (part: Part, next: Segments<Part>) => {
    const completed = rules.completed ? rules.completed(part, next) : next;
    take(next, completed);
    if (!completed && !rules.isSame(shown, beforeTyping.current)) report(beforeTyping.current);
  };

  /** Before the first and after the last part, the focus stays where it is. */
  const focusPart = (inside: Element, at: number) => {
    const field = inside.closest('[role=group]');
    field?.querySelector<HTMLElement>(`[data-segment=${rules.parts[at]}]`)?.focus();
  };

  /** For a date and a time that are typed in one go, as in 2026/3/8 14:30. */
  const focusNextField = (lastPart: HTMLElement) => {
    const all = lastPart.closest('[role=dialog]')?.querySelectorAll<HTMLElement>('[role=spinbutton]') ?? [];
    const parts = [...all];
    parts[parts.indexOf(lastPart) + 1]?.focus();
  };

  const typeDigit = (element: Element, part: Part, digit: number) => {
    if (!isTyped(part)) beforeTyping.current = shown;
    const typed = rules.type(part, digit, segments, typing.current[part] ?? FRESH_TYPING);
    typing.current[part] = typed.moveToNext ? FRESH_TYPING : typed.typing;
    takeTyped(part, typed.segments);
    if (typed.moveToNext) focusPart(element, rules.parts.indexOf(part) + 1);
  };

  const erase = (part: Part) => {
    if (!isTyped(part)) beforeTyping.current = shown;
    const erased = eraseDigit(part, segments);
    typing.current[part] = erased.typing;
    if (!erased.clearsValue) return takeTyped(part, erased.segments);
    setSegments(erased.segments);
    report(null);
  };

  /**
   * Returns whether digits were typed in the part since it got the focus. Only then does a separator move the focus to
   * the next part, as in 1/15. After a complete part, the next one already has the focus, and must not be skipped.
   */
  const isTyped = (part: Part) => segments[part] !== null && typing.current[part]?.replacesValue === false;

  const partsAfterLeaving = (part: Part) => {
    if (!isTyped(part) || !rules.afterLeaving) return segments;
    const before = rules.segmentsOf(beforeTyping.current)[part];
    return rules.afterLeaving(part, segments) ?? { ...segments, [part]: before };
  };

  const leavePart = (part: Part) => {
    if (!isTyped(part)) return;
    const left = partsAfterLeaving(part);
    typing.current[part] = FRESH_TYPING;
    if (left !== segments || !rules.isSame(rules.valueOf(left), shown)) take(left);
  };

  const press = (event: KeyboardEvent<HTMLElement>, part: Part) => {
    const { key, currentTarget: element } = event;
    if (isImeKey(event.nativeEvent) || key === 'Process' || key === 'Tab') return;
    // Escape is for the surrounding dialog, and the other keys for the program's menus.
    if (key === 'Escape' || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    const at = rules.parts.indexOf(part);
    if (key === 'ArrowLeft') focusPart(element, at - 1);
    else if (key === 'ArrowRight') focusPart(element, at + 1);
    else if (key === 'ArrowUp') take(rules.step(part, 1, partsAfterLeaving(part)));
    else if (key === 'ArrowDown') take(rules.step(part, -1, partsAfterLeaving(part)));
    else if (key === 'Backspace') erase(part);
    else if (/^\d$/.test(key)) typeDigit(element, part, Number(key));
    else if (/^[/.:-]$/.test(key) && isTyped(part)) focusPart(element, at + 1);
    else if (key === ' ' && at === rules.parts.length - 1) focusNextField(element);
  };

  const pressBeside = (event: MouseEvent) => {
    const field = event.currentTarget;
    if ((event.target as Element).closest('[role=spinbutton], button')) return;
    event.preventDefault();
    if (!field.contains(document.activeElement)) focusPart(field, 0);
  };

  const leave = (event: FocusEvent<HTMLElement>) => {
    // A part in which only 0 was typed counts as empty, although the field still has its value. That value is shown
    // again.
    if (shown && !rules.valueOf(segments) && focusLeaves(event.currentTarget, event)) {
      setSegments(rules.segmentsOf(shown));
    }
  };

  return (
    <div
      ref={refuseInput}
      role="group"
      className={SEGMENTED_FIELD_CLASS}
      onMouseDown={pressBeside}
      onBlur={leave}
    >
      {rules.parts.map((part, at) => {
        const number = segments[part];
        const { min, max } = rules.rangeOf(part, segments);
        const text = rules.textOf(part, segments);
        return (
          <Fragment key={part}>
            {at > 0 && (
              <span aria-hidden data-segment="literal" className="text-muted">
                {rules.separator}
              </span>
            )}
            <span
              role="spinbutton"
              tabIndex={0}
              contentEditable
              suppressContentEditableWarning
              spellCheck={false}
              inputMode="numeric"
              enterKeyHint="next"
              aria-label={rules.labels[part]}
              aria-valuemin={min}
              aria-valuemax={max}
              aria-valuenow={number ?? rules.segmentsOf(placeholder)[part] ?? undefined}
              aria-valuetext={number === null ? '未填' : rules.spoken(part, number)}
              data-segment={part}
              data-placeholder={number === null ? '' : undefined}
              className={SEGMENT_CLASS}
              onKeyDown={(event) => press(event, part)}
              onBlur={() => leavePart(part)}
              // Browsers do not allow composed text to be refused, so it is removed afterwards.
              onCompositionEnd={(event) => {
                event.currentTarget.textContent = text;
              }}
            >
              {text}
            </span>
          </Fragment>
        );
      })}
      {value && (
        <button
          type="button"
          // It appears while somebody types, whose Tab must lead to the next field. Backspace clears the parts, too.
          tabIndex={-1}
          aria-label={clearLabel}
          className={cn(CLEAR_CLASS, clearClassName)}
          onClick={(event) => {
            event.stopPropagation();
            // The × button is removed with the value, so the focus must be moved.
            focusPart(event.currentTarget, 0);
            onClear?.();
          }}
        >
          <Icon name="x" />
        </button>
      )}
    </div>
  );
}

/**
 * A part changes only through its `onKeyDown`, never by text that is typed, pasted or dropped. The keyboard of a phone
 * does not tell which key was pressed, but only what it would change, so this calls `onKeyDown` with that key. This
 * uses a native listener, because React's `onBeforeInput` is a different event.
 */
function refuseInput(field: HTMLElement | null) {
  const refuse = (event: InputEvent) => {
    event.preventDefault();
    const key = event.inputType === 'deleteContentBackward' ? 'Backspace' : event.data;
    if (key === null || event.isComposing) return;
    event.target?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  };
  field?.addEventListener('beforeinput', refuse);
  return () => field?.removeEventListener('beforeinput', refuse);
}

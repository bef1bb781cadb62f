/*
 * Provides the controls for size, format and compression that the download dialogs are built from.
 * They hold no choice themselves: the current value comes in as a prop, and a pick goes out
 * through a callback for the caller to store. The one exception is a side input that has been
 * emptied, which is remembered locally because the caller stores only numbers. The format and
 * compression groups draw their cards with the same style and the same two lines of words.
 */
import { cn } from '@velmora/core/look/cn';
import {
  COMPRESSION_LEVEL_CHOICES,
  DOWNLOAD_FORMAT_CHOICES,
  type DownloadFormat,
  type DownloadSize,
  MOST_SIDE,
  possibleSide,
} from '@velmora/core/media-editor/download/download-choices';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import { compressionPercent } from '@velmora/core/media-editor/media-file-kinds';
import type { CompressionLevel } from '@velmora/core/platform/platform-interfaces';
import { CardRadioGroup } from '@velmora/ui/form/choices/card-radio-group';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';
import { usePresence } from '@velmora/ui/use-presence';
import { type ReactNode, type Ref, useId, useState } from 'react';

const HEADING_CLASS = 'mb-2 text-xs text-muted';
/**
 * Has to agree with the `duration-150` of the leaving block in `SizeBlock`. A shorter time would
 * remove the block in the middle of its fade, and a longer one would keep an invisible block
 * taking up room.
 */
const SIZE_LEAVE_MS = 150;

/** The style of one choice in a group. `layout` contains the caller's own classes. */
const choiceCardClass = (isPicked: boolean, layout?: string): string =>
  cn(
    'min-w-0 cursor-pointer rounded-md border px-1 py-1.5 text-center text-sm transition-colors disabled:cursor-not-allowed disabled:opacity-50',
    isPicked
      ? 'border-primary bg-primary-wash text-primary-ink inset-ring inset-ring-primary'
      : 'border-edge not-disabled:hover:bg-surface-hover',
    layout,
  );

export interface SizeChoiceProps {
  value: DownloadSize['sizeKind'];
  /** The original size of the picture, once it is known. */
  naturalSize: Size | null;
  onChange(sizeKind: DownloadSize['sizeKind']): void;
  disabled?: boolean;
}

/**
 * The picked value is compared and not cast, so whatever the group reports, the caller gets one of
 * the two known kinds. Anything other than 'custom' counts as 'original'.
 */
export function SizeChoice({ value, naturalSize, onChange, disabled = false }: SizeChoiceProps) {
  return (
    <div>
      <h3 className={HEADING_CLASS}>輸出尺寸</h3>
      <RadioGroup
        aria-label="輸出尺寸"
        value={value}
        disabled={disabled}
        options={[
          { value: 'original', label: originalSizeLabel(naturalSize) },
          { value: 'custom', label: '自訂尺寸' },
        ]}
        onValueChange={(picked) => onChange(picked === 'custom' ? 'custom' : 'original')}
      />
    </div>
  );
}

/**
 * A size of 800 by 600 gives 「原始尺寸（800 × 600）」. Until the size is known, or where there is no
 * single size as in a batch, the label has no numbers.
 */
const originalSizeLabel = (size: Size | null) =>
  size ? `原始尺寸（${size.width} × ${size.height}）` : '原始尺寸';

/** A hidden block stays visible until it has faded out. */
export function SizeBlock({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  // With reduced motion the waiting time is 0, so the block doesn't linger after it is hidden.
  const isDrawn = usePresence(isShown, prefersReducedMotion() ? 0 : SIZE_LEAVE_MS);
  if (!isDrawn) return null;
  // While the block fades out it is still in the page, so `inert` keeps its inputs from taking
  // clicks and focus. The `starting:` classes give the look from which it fades in when it is
  // mounted.
  return (
    <div
      inert={!isShown}
      className={cn(
        'space-y-2 transition-[opacity,translate] duration-180 ease-out starting:-translate-y-2 starting:opacity-0',
        !isShown && '-translate-y-2 opacity-0 duration-150',
      )}
    >
      {children}
    </div>
  );
}

export interface SideInputProps {
  label: string;
  /** In pixels. */
  value: number;
  /** Called whenever the typed text is a number. */
  onChange(value: number): void;
  /**
   * Gives the caller the input element itself, for events that `onChange` doesn't cover.
   */
  inputRef?: Ref<HTMLInputElement>;
  disabled?: boolean;
}

/**
 * Edits one side of the picture. The number belongs to the caller, and only the emptied state is
 * kept here. For example, with a value of 800, deleting all digits shows an empty input while the
 * caller still has 800. Typing 5 then reports 5, and leaving the input empty brings back 800.
 */
export function SideInput({ label, value, onChange, inputRef, disabled }: SideInputProps) {
  const id = useId();
  // An empty input stays empty while the person types a new number. If it is left empty, it shows the old number again.
  const [isEmptied, setEmptied] = useState(false);
  return (
    <div className="min-w-0 flex-1">
      <label htmlFor={id} className="text-xs text-muted">
        {label}
      </label>
      <div className="mt-1 flex items-center gap-2">
        <TextInput
          id={id}
          ref={inputRef}
          type="number"
          number
          min={1}
          max={MOST_SIDE}
          value={isEmptied ? '' : value}
          disabled={disabled}
          onChange={(typed) => {
            // Empty text isn't reported, since the caller has no way to store it. A number is
            // reported just as it was typed, even beyond `max`, because the limits are applied
            // only when the input is left.
            setEmptied(typed === '');
            if (typeof typed === 'number') onChange(typed);
          }}
          onBlur={() => {
            // Emptying the input never changed `value`, so dropping the flag is enough to show the
            // last number again.
            setEmptied(false);
            // No file gets a size beyond the limits, so the input must not go on showing one.
            if (possibleSide(value) !== value) onChange(possibleSide(value));
          }}
        />
        <span className="text-muted">px</span>
      </div>
    </div>
  );
}

export interface SizeInputsProps {
  width: number;
  height: number;
  onWidth(width: number): void;
  onHeight(height: number): void;
  /**
   * The refs are passed on to the two inputs. A caller that treats the sides independently can
   * leave them out.
   */
  widthRef?: SideInputProps['inputRef'];
  heightRef?: SideInputProps['inputRef'];
  disabled?: boolean;
}

/**
 * Each side reports only its own change. Keeping the proportions is up to the caller, which has to
 * change the other side itself.
 */
export function SizeInputs({
  width,
  height,
  onWidth,
  onHeight,
  widthRef,
  heightRef,
  disabled = false,
}: SizeInputsProps) {
  return (
    <div className="flex items-end gap-3">
      <SideInput label="寬度" value={width} onChange={onWidth} inputRef={widthRef} disabled={disabled} />
      <span className="pb-2 text-muted">×</span>
      <SideInput label="高度" value={height} onChange={onHeight} inputRef={heightRef} disabled={disabled} />
    </div>
  );
}

export interface FormatChoiceProps {
  value: DownloadFormat;
  /**
   * False takes SVG out of the list. The caller must then not pass 'svg' as `value`, because no
   * card would match it.
   */
  offersSvg: boolean;
  onChange(format: DownloadFormat): void;
  disabled?: boolean;
}

/**
 * The choices are filtered at each render, so the SVG card comes and goes with `offersSvg`. The
 * cards share one row in equal widths through `flex-1`.
 */
export function FormatChoice({ value, offersSvg, onChange, disabled = false }: FormatChoiceProps) {
  return (
    <div>
      <h3 className={HEADING_CLASS}>檔案格式</h3>
      <CardRadioGroup
        label="檔案格式"
        items={DOWNLOAD_FORMAT_CHOICES.filter((choice) => offersSvg || choice.value !== 'svg')}
        itemKey={(choice) => choice.value}
        value={value}
        onPick={(choice) => onChange(choice.value)}
        disabled={disabled}
        className="flex gap-2"
        cardClassName={(isPicked) => choiceCardClass(isPicked, 'flex-1')}
        renderCard={({ label, note }) => <ChoiceWords label={label} note={note} />}
      />
    </div>
  );
}

export interface CompressionChoiceProps {
  value: CompressionLevel;
  onChange(level: CompressionLevel): void;
  disabled?: boolean;
}

/**
 * The second line of each card is worked out from the level with `compressionPercent`, whereas a
 * format brings its own note.
 */
export function CompressionChoice({ value, onChange, disabled = false }: CompressionChoiceProps) {
  return (
    <div>
      <h3 className={HEADING_CLASS}>壓縮等級</h3>
      <CardRadioGroup
        label="壓縮等級"
        items={COMPRESSION_LEVEL_CHOICES}
        itemKey={(choice) => choice.value}
        value={value}
        onPick={(choice) => onChange(choice.value)}
        disabled={disabled}
        className="grid grid-cols-4 gap-2"
        cardClassName={(isPicked) => choiceCardClass(isPicked)}
        renderCard={({ label, value: level }) => (
          <ChoiceWords label={label} note={compressionPercent(level)} />
        )}
      />
    </div>
  );
}

/**
 * The content of one card, for both card groups. The note is made paler by opacity and not by a
 * colour of its own, so it follows the text colour of a picked card.
 */
function ChoiceWords({ label, note }: { label: string; note: string }) {
  return (
    <>
      <span className="block">{label}</span>
      <span className="block text-xs opacity-80">{note}</span>
    </>
  );
}

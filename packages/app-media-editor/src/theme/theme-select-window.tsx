/*
 * Lets the person choose a theme for a new card before that card exists. The store's themes and
 * the site-wide ones are turned into sections of radio cards, and a click on a card changes only
 * the local `pick`. Nothing leaves the window until the confirm button hands `pick` to
 * `onConfirm`; the cancel button and a close reported by the modal both end in `onCancel`. The
 * window has no open state of its own, so the parent must unmount it after either call.
 */
import { cn } from '@velmora/core/look/cn';
import {
  type ThemeSelectRow,
  type ThemeSelectSection,
  themeSelectSections,
} from '@velmora/core/media-editor/image-workspace/theme-choices';
import {
  NO_THEMES,
  THEME_SELECT_CANCEL,
  THEME_SELECT_CONFIRM,
  THEME_SELECT_HINT,
  THEME_SELECT_TITLE,
} from '@velmora/core/media-editor/theme/theme-words';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useThemeState } from '@velmora/hooks/media-editor/theme/use-theme-state';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { CardRadioGroup, type CardSection } from '@velmora/ui/form/choices/card-radio-group';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { type ReactNode, useState } from 'react';
import { NoThemesNote } from './no-themes-note';
import { useThemesRead } from './use-themes-read';

export interface ThemeSelectWindowProps {
  /** Called with the `styleThemeId` for the new card. */
  onConfirm(value: string): void;
  onCancel(): void;
  /** Returns the element that gets the focus when the window closes. */
  focusNext?(): HTMLElement | null;
}

/** The dialog 選擇主題, which opens before a card is added. It is open while it is mounted. */
export function ThemeSelectWindow({ onConfirm, onCancel, focusNext }: ThemeSelectWindowProps) {
  const { themes: store } = useMediaEditor().stores;
  const themes = useThemeState(store, (state) => state.themes);
  const siteWide = useThemeState(store, (state) => state.siteWide);
  // Both lists are joined, so that one read state covers everything on offer. While that state is
  // not `loaded`, the note is drawn below the choices and does not replace them.
  const read = useThemesRead([...themes, ...siteWide]);
  // Confirming without a click passes this first value on unchanged. It is compared with the
  // `value` of the rows, so `itemKey` and `onPick` must keep using that same field.
  const [pick, setPick] = useState('');
  // The radio group takes its cards from `items`, while the sections keep them in `rows`. The
  // spread keeps the other fields, because `drawSection` still needs `title`.
  const sections = themeSelectSections(themes, siteWide).map((section) => ({
    ...section,
    items: section.rows,
  }));

  return (
    <ModalShell
      title={THEME_SELECT_TITLE}
      widthClass="max-w-md"
      bodyClass="flex flex-col gap-3 p-4"
      closesOnBackdrop
      focusNext={focusNext}
      onClose={onCancel}
      footer={
        <div className="grid grow grid-cols-2 gap-2">
          <Button variant="outline" onClick={onCancel}>
            {THEME_SELECT_CANCEL}
          </Button>
          <Button onClick={() => onConfirm(pick)}>{THEME_SELECT_CONFIRM}</Button>
        </div>
      }
    >
      <p className="text-muted">{THEME_SELECT_HINT}</p>
      <CardRadioGroup<ThemeSelectRow, ThemeSelectSection & CardSection<ThemeSelectRow>>
        label={THEME_SELECT_TITLE}
        sections={sections}
        renderSection={drawSection}
        itemKey={({ value }) => value}
        value={pick}
        onPick={({ value }) => setPick(value)}
        cardTestId="theme-select-row"
        className="-mx-1 flex max-h-64 flex-col gap-3 overflow-y-auto p-1"
        cardClassName={(isPicked) =>
          cn(
            'flex w-full cursor-pointer items-center gap-2.5 rounded-md border px-2.5 py-1.5 text-left transition-colors',
            isPicked ? 'border-primary bg-primary-wash' : 'border-edge hover:bg-surface-hover',
          )
        }
        renderCard={(row, isPicked) => <Row row={row} isPicked={isPicked} />}
      />
      {read.state !== 'loaded' && <NoThemesNote none={NO_THEMES} />}
    </ModalShell>
  );
}

/**
 * A section without a title gets no heading, only its rows, which arrive here already drawn.
 */
const drawSection = ({ title }: ThemeSelectSection, rows: ReactNode) => (
  <div className="flex flex-col gap-1.5">
    {title && (
      <h3 data-test="theme-select-section-title" className="text-xs font-medium text-muted">
        {title}
      </h3>
    )}
    {rows}
  </div>
);

/**
 * Returns a fragment, so the mark and the text are direct children of the card's flex row. The
 * empty circle has the same `size-4` as the check icon, which keeps the label from moving when the
 * pick changes.
 */
function Row({ row: { label, description }, isPicked }: { row: ThemeSelectRow; isPicked: boolean }) {
  return (
    <>
      {isPicked ? (
        <Icon name="check" className="size-4 shrink-0 text-primary-ink" />
      ) : (
        <span className="size-4 shrink-0 rounded-full border border-edge" />
      )}
      <span className="min-w-0">
        <span className="block truncate">{label}</span>
        {description && <span className="block truncate text-xs text-muted">{description}</span>}
      </span>
    </>
  );
}

import { useCallback, useMemo, type ReactNode } from 'react';
import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { NO_FLAGS, NO_VALUES, TITLE_AND_BODY } from '@velmora/core/custom-data/row/row-view-defaults';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import {
  cellsAroundBody,
  layoutShowsBody,
  layoutShowsTitle,
  layoutTitleName,
  type RowAccess,
  type RowLayoutEntry,
} from '@velmora/core/custom-table/field-layout/row-layout';
import { editsEntry } from '@velmora/core/custom-table/table/field-access';
import { cn } from '@velmora/core/look/cn';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { FLAG_LINE_CLASS } from './flag-line';
import { RowModalFields } from './row-modal-fields';
import { RowModalFrame, type RowModalFrameProps } from './row-modal-frame';
import { type TitleInputProps, TitleInput } from './title-input';

type TitleBoxProps = Pick<TitleInputProps, 'onTitleChange'>;

export interface RowModalViewProps extends Omit<RowModalFrameProps, 'title' | 'children'>, RowAccess {
  title: string;
  /**
   * As long as these objects stay the same, no field is rendered again. So typing in the title is as fast with many
   * fields as with few.
   */
  layout?: readonly RowLayoutEntry[];
  values?: FieldValues;
  readonly?: boolean;
  /** The names of the empty required cards that are marked in red. */
  flagged?: readonly string[];
  onTitleChange?: TitleBoxProps['onTitleChange'];
  titleInputRef?: TitleInputProps['inputRef'];
  onTitleEnter?: TitleInputProps['onEnter'];
  onTitleArrowDown?: TitleInputProps['onArrowDown'];
  onFieldChange?: (fieldId: number, value: unknown) => void;
  /** Renders the row's body. It is only called again if it is another function or `hasFieldsBelow` changes. */
  renderBody?: (hasFieldsBelow: boolean) => ReactNode;
}

/**
 * The layout of a row: the title, the fields above and below the body, and the body. It has no state and saves nothing.
 */
export function RowModalView({
  title,
  layout = TITLE_AND_BODY,
  values = NO_VALUES,
  readonly: locked = false,
  fieldAccess,
  optionAccess,
  flagged = NO_FLAGS,
  onTitleChange,
  titleInputRef,
  onTitleEnter,
  onTitleArrowDown,
  onFieldChange,
  renderBody,
  ...frame
}: RowModalViewProps) {
  const latest = useLatest({ locked, onFieldChange });
  const changeField = useCallback(
    (fieldId: number, value: unknown) => {
      const { locked, onFieldChange } = latest.read();
      if (!locked) onFieldChange?.(fieldId, value);
    },
    [latest],
  );
  const { above, below } = useMemo(
    () => cellsAroundBody(layout, { fieldAccess, optionAccess }, flagged),
    [layout, fieldAccess, optionAccess, flagged],
  );
  const showsBody = layoutShowsBody(layout);
  const hasFieldsBelow = below.length > 0;
  const body = useMemo(() => renderBody?.(hasFieldsBelow), [renderBody, hasFieldsBelow]);
  const run = { values, readonly: locked, onChange: changeField };
  const name = layoutTitleName(layout);

  return (
    <RowModalFrame
      aria-label={title.trim() || name}
      {...frame}
      title={
        <RowModalTitle
          title={title}
          name={name}
          shows={layoutShowsTitle(layout)}
          heading={locked || !editsEntry(fieldAccess, 'title')}
          flagged={flagged.includes('title')}
          onTitleChange={onTitleChange}
          inputRef={titleInputRef}
          onEnter={onTitleEnter}
          onArrowDown={onTitleArrowDown}
        />
      }
    >
      {above.length > 0 && <RowModalFields {...run} cells={above} placement={showsBody ? 'above' : 'only'} />}
      {showsBody && (
        <div
          data-test="row-body"
          data-required-flagged={flagged.includes('content') ? 'content' : undefined}
          className={cn(
            // The height of an empty editor. The fields below stay in their place when it has loaded.
            'flex min-h-48 flex-col',
            !hasFieldsBelow && 'grow',
            flagged.includes('content') && FLAG_LINE_CLASS,
          )}
        >
          {body}
        </div>
      )}
      {hasFieldsBelow && <RowModalFields {...run} cells={below} placement="below" />}
    </RowModalFrame>
  );
}

/** The title is aligned with the text of the body, and larger than any heading in it. */
export const TITLE_CLASS = 'ml-2 min-w-0 grow pl-12 text-3xl/10 font-semibold';

interface RowModalTitleProps extends TitleInputProps {
  /** Whether the row's layout has a title. */
  shows: boolean;
  /** True if the person may not change the title. It is then shown as a heading. */
  heading: boolean;
}

export function RowModalTitle({ shows, heading, ...box }: RowModalTitleProps) {
  if (!shows) return <div className="grow" />;
  if (heading) return <h1 className={cn(TITLE_CLASS, 'wrap-anywhere')}>{drawnText(box.title)}</h1>;
  return <TitleInput {...box} className={cn(TITLE_CLASS, box.flagged && FLAG_LINE_CLASS)} />;
}

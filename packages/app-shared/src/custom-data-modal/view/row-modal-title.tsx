import { cn } from '@velmora/core/look/cn';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { FLAG_LINE_CLASS } from './flag-line';
import { TitleInput, type TitleInputProps } from './title-input';

/** The title is aligned with the text of the body, and larger than any heading in it. */
export const TITLE_CLASS = 'ml-2 min-w-0 grow pl-12 text-3xl/10 font-semibold';

export interface RowModalTitleProps extends TitleInputProps {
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

import { cn } from '@velmora/core/look/cn';
import type { PickerOption } from '@velmora/core/form/picker-option';
import { OPTION_ICON_CLASS, OPTION_TAG_CLASS, OPTION_TAGS_CLASS } from '@velmora/core/form/popup-look';
import type { ComponentProps } from 'react';

/** The icon of an option. `PickerOption` requires that it is markup from the program's own icons. */
export function OptionIcon({
  html,
  className,
  ...rest
}: ComponentProps<'span'> & { html: PickerOption['iconHtml'] }) {
  if (!html) return null;
  return (
    <span {...rest} className={cn(OPTION_ICON_CLASS, className)} dangerouslySetInnerHTML={{ __html: html }} />
  );
}

export function OptionTags({ tags }: { tags: PickerOption['tags'] }) {
  if (!tags?.length) return null;
  return (
    <span data-option-tags className={OPTION_TAGS_CLASS}>
      {tags.map((tag) => (
        <span key={tag} title={tag} className={OPTION_TAG_CLASS}>
          {tag}
        </span>
      ))}
    </span>
  );
}

/** Returns the style of the dot at the end of a picked row, after its hint if there is one. */
export function pickedDotClass(option: PickerOption): string {
  return cn('size-1.5 shrink-0 rounded-full bg-primary', !option.hint && 'ml-auto');
}

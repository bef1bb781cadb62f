/*
 * Draws a good and a bad button from one table and marks the one that equals the current rating.
 * It keeps no state: a press passes on the value of the button, and the caller decides what that
 * does to `rating`.
 */
import { cn } from '@velmora/core/look/cn';
import type { TemplateRating } from '@velmora/core/template/template-records';
import { BAD_RATING_LABEL, GOOD_RATING_LABEL } from '@velmora/core/template/template-words';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

const BUTTONS = [
  { value: 'good', label: GOOD_RATING_LABEL, icon: 'thumb-up' },
  { value: 'bad', label: BAD_RATING_LABEL, icon: 'thumb-down' },
] as const;

export interface TemplateRatingButtonsProps {
  rating: TemplateRating;
  /**
   * Also called for the button that is already marked: with `rating` 'good', a press on good
   * passes 'good' again, not null.
   */
  onPress: (pressed: NonNullable<TemplateRating>) => void;
  testPrefix: string;
}

export function TemplateRatingButtons({ rating, onPress, testPrefix }: TemplateRatingButtonsProps) {
  return (
    <div className="flex gap-1">
      {BUTTONS.map(({ value, label, icon }) => (
        <Button
          key={value}
          variant={value === rating ? 'primary-outline' : 'quiet'}
          size="toolbar"
          aria-pressed={value === rating}
          data-test={`${testPrefix}-rate-${value}`}
          className={cn('gap-1 px-2 text-xs', value === rating && 'bg-primary-wash')}
          onClick={(event) => {
            // Keeps the click from bubbling to a click handler of an element around the buttons.
            event.stopPropagation();
            onPress(value);
          }}
        >
          <Icon name={icon} />
          {label}
        </Button>
      ))}
    </div>
  );
}

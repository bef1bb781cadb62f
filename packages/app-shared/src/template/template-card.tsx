/*
 * Draws a card as one toggle button around its words, with the optional menu and rating laid over
 * its corners as siblings of that button. The props for the words go on to TemplateCardWords, and
 * what is left in `rest` is spread onto the button. Whether the card is picked is the caller's
 * state; the only state kept here is whether the menu is open. The padding of the button follows
 * the same conditions that show the menu and the rating, so that the words leave room for them.
 */
import { cn } from '@velmora/core/look/cn';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { useState, type ComponentProps, type ReactNode } from 'react';
import { TemplateCardWords, type TemplateCardWordsProps } from './template-card-words';

const MORE_CLASS =
  'absolute top-1.5 right-1.5 inline-flex size-7 cursor-pointer items-center justify-center rounded-md text-base text-muted transition-colors hover:bg-surface-hover hover:text-ink';

/**
 * Names that the words' props also use are left out of the button's attributes, so `title` is the
 * card's title and not the tooltip attribute.
 */
export interface TemplateCardProps
  extends TemplateCardWordsProps, Omit<ComponentProps<'button'>, keyof TemplateCardWordsProps> {
  picked: boolean;
  menuRows?: readonly ActionMenuRow[];
  rating?: ReactNode;
  ratingError?: string;
  /**
   * Called without arguments on a click, also when the card is already picked.
   */
  onPick: () => void;
}

/**
 * One card in a dialog that creates something. Its menu and its rating are beside its button, so that using them does
 * not pick the card.
 */
export function TemplateCard({
  picked,
  title,
  owner,
  numbers,
  menuRows = [],
  rating,
  ratingError,
  testPrefix,
  onPick,
  children,
  className,
  ...rest
}: TemplateCardProps) {
  const [isMenuOpen, setMenuOpen] = useState(false);
  const hasMenu = menuRows.length > 0;

  // On the button, `type`, `aria-pressed` and `onClick` stand after the spread, so values for them
  // in `rest` have no effect.
  return (
    <div data-test={`${testPrefix}-template-box`} className="flex min-w-0 flex-col gap-1">
      <div className="relative flex grow">
        <button
          {...rest}
          type="button"
          aria-pressed={picked}
          className={cn(
            'flex min-w-0 grow cursor-pointer items-start rounded-xl border p-3 text-left transition-colors',
            picked ? 'border-primary bg-primary-wash text-primary-ink' : 'border-edge hover:bg-surface-hover',
            hasMenu && 'pr-9',
            Boolean(rating) && 'pb-10',
            className,
          )}
          onClick={() => onPick()}
        >
          <TemplateCardWords
            title={title}
            owner={owner}
            numbers={numbers}
            testPrefix={`${testPrefix}-template`}
          >
            {children}
          </TemplateCardWords>
        </button>
        {hasMenu && (
          <ActionMenu
            open={isMenuOpen}
            onOpenChange={setMenuOpen}
            trigger={<Icon name="moreVertical" />}
            triggerLabel="更多"
            triggerClassName={MORE_CLASS}
            triggerTestId={`${testPrefix}-template-more`}
            rows={menuRows}
          />
        )}
        {rating && <div className="absolute right-1.5 bottom-1.5">{rating}</div>}
      </div>
      {ratingError && (
        <StatusText tone="error" size="xs" role="alert">
          {ratingError}
        </StatusText>
      )}
    </div>
  );
}

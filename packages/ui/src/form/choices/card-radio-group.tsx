import { RadioGroup as KitRadioGroup } from 'radix-ui';
import { Fragment, type ReactNode } from 'react';
import { RadioItem } from './radio-item';

export interface CardSection<Item> {
  key: string;
  items: readonly Item[];
}

export interface CardRadioGroupProps<Item, Section extends CardSection<Item>> {
  items?: readonly Item[];
  /** Splits the cards into several parts. They still are one group: an arrow key moves from one part to the next. */
  sections?: readonly Section[];
  /** Renders the content around the cards of one part, such as a heading. */
  renderSection?: (section: Section, cards: ReactNode) => ReactNode;
  itemKey: (item: Item) => string;
  value: string | null | undefined;
  onPick: (item: Item) => void;
  label: string;
  className?: string;
  cardClassName: (isPicked: boolean) => string;
  renderCard: (item: Item, isPicked: boolean) => ReactNode;
  disabled?: boolean;
  cardTestId?: string;
  children?: ReactNode;
}

/** A group of cards of which one can be picked. The screen decides how they look. */
export function CardRadioGroup<Item, Section extends CardSection<Item> = CardSection<Item>>({
  items = [],
  sections,
  renderSection,
  itemKey,
  value,
  onPick,
  label,
  className,
  cardClassName,
  renderCard,
  disabled = false,
  cardTestId,
  children,
}: CardRadioGroupProps<Item, Section>) {
  const all = sections ? sections.flatMap((section) => section.items) : items;

  const pick = (key: string) => {
    const item = all.find((one) => itemKey(one) === key);
    if (item !== undefined) onPick(item);
  };

  const cardsOf = (those: readonly Item[]) =>
    those.map((item) => {
      const key = itemKey(item);
      const isPicked = key === value;
      return (
        <RadioItem key={key} value={key} data-test={cardTestId} className={cardClassName(isPicked)}>
          {renderCard(item, isPicked)}
        </RadioItem>
      );
    });

  return (
    <KitRadioGroup.Root
      value={value ?? ''}
      onValueChange={pick}
      disabled={disabled}
      aria-label={label}
      className={className}
    >
      {sections
        ? sections.map((section) => {
            const cards = cardsOf(section.items);
            return (
              <Fragment key={section.key}>{renderSection ? renderSection(section, cards) : cards}</Fragment>
            );
          })
        : cardsOf(items)}
      {children}
    </KitRadioGroup.Root>
  );
}

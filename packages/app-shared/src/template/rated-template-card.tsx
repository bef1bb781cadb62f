/*
 * Shows a shared template as a card with rating buttons. useTemplateRating supplies the person's
 * rating, the numbers and the error, and the component passes them on to TemplateCard.
 */
import type { SharedTemplateCard } from '@velmora/core/template/template-records';
import { templateNumbersLine, templateOwnerWord } from '@velmora/core/template/template-words';
import { useTemplateRating, type TemplateRatingOptions } from '@velmora/hooks/template/use-template-rating';
import { TemplateCard, type TemplateCardProps } from './template-card';
import { TemplateRatingButtons } from './template-rating-buttons';

export interface RatedTemplateCardProps
  extends
    Pick<TemplateCardProps, 'picked' | 'title' | 'menuRows' | 'testPrefix' | 'onPick'>,
    TemplateRatingOptions {
  card: SharedTemplateCard;
  line: string;
}

export function RatedTemplateCard({ card, line, cardsKey, onRated, ...rest }: RatedTemplateCardProps) {
  // The numbers from the hook are spread over those of the card, so they win in the line that is
  // shown.
  const { myRating, numbers, press, error } = useTemplateRating(card, { cardsKey, onRated });
  // TemplateCard still gets the prefix as it was passed in. With 'page', the buttons get
  // 'page-template' and the card's data-test is 'page-template-card'.
  const testPrefix = `${rest.testPrefix}-template`;
  return (
    <TemplateCard
      {...rest}
      owner={templateOwnerWord(card)}
      numbers={templateNumbersLine({ ...card, ...numbers })}
      rating={
        card.may_rate && (
          <TemplateRatingButtons
            rating={myRating}
            onPress={(pressed) => void press(pressed)}
            testPrefix={testPrefix}
          />
        )
      }
      ratingError={error}
      data-test={`${testPrefix}-card`}
      data-template-id={card.id}
    >
      {line}
    </TemplateCard>
  );
}

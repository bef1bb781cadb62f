import { useQueryClient, type QueryKey } from '@tanstack/react-query';
import { rateTemplate } from '@velmora/core/template/template-rating';
import type { RatingAnswer, TemplateRating } from '@velmora/core/template/template-records';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { useLatest } from '../shared/use-latest';
import { createTemplateRatingStore } from './template-rating-store';

export interface TemplateRatingOptions {
  /** The query key of the list that contains the card. */
  cardsKey: QueryKey;
  onRated?: (answer: RatingAnswer) => void;
}

/** 好評 and 差評 for a card or a Template Source. They are saved at once, independently of any form. */
export function useTemplateRating(
  card: Partial<RatingAnswer> & { listing_id?: string },
  options: TemplateRatingOptions,
) {
  const http = useHttpClient();
  const cache = useQueryClient();
  const latest = useLatest(options);
  const [rating] = useState(() => createTemplateRatingStore(card));
  const { listing_id, my_rating, good_rating_count, bad_rating_count, good_rating_rate } = card;
  useLayoutEffect(
    () => rating.follow({ my_rating, good_rating_count, bad_rating_count, good_rating_rate }),
    [rating, listing_id, my_rating, good_rating_count, bad_rating_count, good_rating_rate],
  );

  async function press(pressed: NonNullable<TemplateRating>) {
    if (!listing_id) return;
    const answer = await rating.press(pressed, (next) => rateTemplate(http, listing_id, next));
    if (!answer) return;
    const { cardsKey, onRated } = latest.read();
    // Not read again now, because the order of the cards could change while the person is looking at them.
    void cache.invalidateQueries({ queryKey: cardsKey, refetchType: 'none' });
    onRated?.(answer);
  }

  return { ...useStore(rating.store), press };
}

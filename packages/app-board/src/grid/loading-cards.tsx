/*
 * Fills a list with as many pulsing blocks as the caller asks for.
 */
import { LOADING_CARD_CLASS } from './card-looks';

/**
 * A count of 3 gives 1, 2, 3.
 */
export const skeletonKeys = (count: number): number[] => Array.from({ length: count }, (_, at) => at + 1);

/** Placeholders for cards that are being read. */
export const LoadingCards = ({ count, test }: { count: number; test?: string }) =>
  skeletonKeys(count).map((key) => <div key={key} data-test={test} className={LOADING_CARD_CLASS} />);

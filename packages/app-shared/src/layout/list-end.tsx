import { useLoadMore, type LoadMoreOptions } from './use-load-more';

export interface ListEndProps extends Pick<LoadMoreOptions, 'batchKey'> {
  /** Called each time the end of the list comes into view. */
  onReached: () => void;
}

/** The marker at the end of a list that is read in batches. Render it only while there may be more. */
export function ListEnd({ onReached, batchKey }: ListEndProps) {
  const ref = useLoadMore({ rootMargin: '200px 0px', onReach: onReached, batchKey });
  return <div ref={ref} data-test="list-end" className="h-px" />;
}

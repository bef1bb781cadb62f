/*
 * Holds the two plain parts around a card's results: the heading, with the time they were made,
 * and the box that fills the space until there are some.
 */
import { RESULTS_TITLE } from '@velmora/core/media-editor/image-workspace/image-card-words';
import { madeAtText } from '@velmora/core/media-editor/made-at-text';
import { useNow } from '@velmora/hooks/shared/use-now';
import { Icon } from '@velmora/ui/button/icon';

/** The heading of a card's results. */
export function ResultsHead({ madeAt }: { madeAt: number | undefined }) {
  // `madeAt` may be undefined, and `madeAtText` is not called then. Otherwise its text depends on
  // the current time too, which the hook passes in.
  const when = useNow((now) => (madeAt === undefined ? '' : madeAtText(madeAt, now)));
  return (
    <header role="none" className="-mt-1 mb-2 flex h-7 items-center justify-between gap-2">
      <h3 className="font-semibold">{RESULTS_TITLE}</h3>
      {when && <time className="text-xs text-muted">{when}</time>}
    </header>
  );
}

/** Shown until there are results. */
export function NoResults({ icon, words }: { icon: string; words: string }) {
  return (
    <div className="flex min-h-75 grow flex-col items-center justify-center gap-2 rounded-md border border-dashed border-line text-muted">
      <Icon name={icon} className="text-2xl" />
      {words}
    </div>
  );
}

/*
 * Renders search hits as a list with a join button for each, or a single line of text if the
 * search found nothing. It keeps no state: the caller supplies the hits, the note under each name
 * and the busy flag, and does the joining in onJoin.
 */
import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { loadedRead } from '@velmora/core/async/read';
import type { ProjectSearchHit } from '@velmora/core/settings/new-project-requests';
import { NO_PROJECT_HITS, projectHitJoinLabel } from '@velmora/core/settings/new-project-words';
import { Button } from '@velmora/ui/button/button';
import { ReadLine } from '@velmora/ui/status/read-line';

export interface ProjectHitsProps {
  hits: readonly ProjectSearchHit[];
  /** Returns the text that tells whether the owner must accept a new member. */
  noteOf(hit: ProjectSearchHit): string;
  /**
   * Disables the buttons of all hits together, so that no second project can be joined while one
   * request runs.
   */
  isBusy: boolean;
  onJoin(hit: ProjectSearchHit): void;
  className?: string;
}

/** The projects that a search has found, each with a button to join it. */
export function ProjectHits({ hits, noteOf, isBusy, onJoin, className }: ProjectHitsProps) {
  // An empty array counts as a finished read without results, so ReadLine gets it wrapped as
  // loaded and shows the text for none.
  if (hits.length === 0)
    return <ReadLine read={loadedRead(hits)} none={NO_PROJECT_HITS} data-test="choose-no-hits" />;
  return (
    <ul className={cn('flex flex-col rounded-xl border border-line bg-surface-2', className)}>
      {hits.map((hit) => (
        <li
          key={hit.id}
          data-test="choose-project-hit"
          className="flex items-center gap-3 border-b border-line px-4 py-3 last:border-b-0"
        >
          <div className="min-w-0 grow">
            <p className="truncate">{toVisibleText(hit.name)}</p>
            <p className="text-xs break-keep text-muted">{noteOf(hit)}</p>
          </div>
          <Button size="toolbar" variant="outline" disabled={isBusy} onClick={() => onJoin(hit)}>
            {projectHitJoinLabel(hit)}
          </Button>
        </li>
      ))}
    </ul>
  );
}

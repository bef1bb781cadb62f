import { refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import type { Belonging } from '../../../shared/permission/grantees';
import { limitOf, runsOfHour } from '../settings/project-settings';
import type { UnfinishedRun } from './unfinished-run';

/** Lets runs start only within the limits of their project. */
export function createRunLimits(site: Site, unfinished: ReadonlyMap<string, UnfinishedRun>) {
  const { tables, time } = site;

  /** A run that waits does not count towards the limit. */
  const hasRoom = (place: string | null) => {
    const working = [...unfinished.values()].filter(
      (run) => run.place === place && tables.workflowRuns.get(run.id)?.status === 'running',
    );
    return working.length < limitOf(tables, place, 'concurrent_runs');
  };

  return {
    hasRoom,

    /** Call it whenever a run has ended or waits. */
    beginQueued(): void {
      for (const { id, place, begun } of unfinished.values()) {
        if (tables.workflowRuns.get(id)?.status !== 'queued' || !hasRoom(place)) continue;
        tables.workflowRuns.patch(id, { status: 'running' });
        begun.resolve();
      }
    },

    /** Throws a refusal once the runs of the hour are used up. */
    requireRunLeftThisHour(belonging: Belonging): void {
      const { projectId } = belonging;
      if (runsOfHour(site, belonging).runs < limitOf(tables, projectId, 'runs_per_hour')) return;
      // Written by `site.run`, since the refusal takes back everything else that the request wrote.
      if (projectId !== null) site.run(() => tables.refusedRuns.add({ projectId, at: time() }));
      throw refusal(422, '這一小時的執行次數已經用完了，請晚一點再試。');
    },
  };
}

import { refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import type { Belonging } from '../../../shared/permission/grantees';
import { limitOf, runsOfHour } from '../settings/project-settings';
import type { UnfinishedRun } from './unfinished-run';

/** Checks how many runs of a project, or of private workflows, may work at once and may start in an hour. */
export function createRunLimits(site: Site, unfinished: ReadonlyMap<string, UnfinishedRun>) {
  const { tables, time } = site;

  /** Whether another run may start now. Runs that are waiting do not count. */
  const hasRoom = (place: string | null) => {
    const working = [...unfinished.values()].filter(
      (run) => run.place === place && tables.workflowRuns.get(run.id)?.status === 'running',
    );
    return working.length < limitOf(tables, place, 'concurrent_runs');
  };

  return {
    hasRoom,

    /** Starts queued runs. Must be called whenever a run has ended or begins to wait. */
    beginQueued(): void {
      for (const { id, place, begun } of unfinished.values()) {
        if (tables.workflowRuns.get(id)?.status !== 'queued' || !hasRoom(place)) continue;
        tables.workflowRuns.patch(id, { status: 'running' });
        begun.resolve();
      }
    },

    /** Throws a refusal if the project, or the owner of a private workflow, has no runs left in this hour. */
    requireRunLeftThisHour(belonging: Belonging): void {
      const { projectId } = belonging;
      if (runsOfHour(site, belonging).runs < limitOf(tables, projectId, 'runs_per_hour')) return;
      // The refusal undoes everything that the request has written, except what `site.run` writes.
      if (projectId !== null) site.run(() => tables.refusedRuns.add({ projectId, at: time() }));
      throw refusal(422, '這一小時的執行次數已經用完了，請晚一點再試。');
    },
  };
}

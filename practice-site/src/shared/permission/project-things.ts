import type { Site } from '../../kit/site';

/** What becomes of one kind of thing when a member leaves its project. */
export interface ProjectThings {
  kind: string;
  label: string;
  /** The ids of the things that the member has to hand over before leaving. */
  ownedBy(site: Site, projectId: string, personId: string): string[];
  handOver(site: Site, id: string, receiverId: string): void;
  /**
   * Ends every other way in which the person could use the project's things. The member `heirId` gets what they still
   * own.
   */
  afterLeaving(site: Site, projectId: string, personId: string, heirId: string): void;
}

export type ProjectThingsOffered = ReturnType<typeof createProjectThings>;

/** Each feature that keeps things in projects calls `offer` as it starts. */
export function createProjectThings(site: Site) {
  const kinds: ProjectThings[] = [];
  const owned = (projectId: string, personId: string) =>
    kinds.map((kind) => ({ kind, ids: kind.ownedBy(site, projectId, personId) }));

  return {
    offer: (...offered: ProjectThings[]) => void kinds.push(...offered),
    countOwned: (projectId: string, personId: string) =>
      owned(projectId, personId)
        .filter(({ ids }) => ids.length > 0)
        .map(({ kind: { kind, label }, ids }) => ({ kind, label, count: ids.length })),
    handOver(projectId: string, personId: string, receiverId: string): void {
      for (const { kind, ids } of owned(projectId, personId))
        for (const id of ids) kind.handOver(site, id, receiverId);
    },
    afterLeaving(projectId: string, personId: string, heirId: string): void {
      for (const kind of kinds) kind.afterLeaving(site, projectId, personId, heirId);
    },
  };
}

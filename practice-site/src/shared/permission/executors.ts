export type ExecutorKind = 'agent' | 'workflow';

/** An AI Agent or a workflow, as a grantee. */
export interface Executor {
  id: string;
  name: string;
  ownerId: string;
  projectId: string | null;
}

export type Executors = ReturnType<typeof createExecutors>;

/** Tells Grant Lists which AI Agents and workflows exist. The features that keep them pass them to `offer`. */
export function createExecutors() {
  const sources: { kind: string; list(): Executor[] }[] = [];
  const all = (kind: string) => sources.flatMap((source) => (source.kind === kind ? source.list() : []));
  return {
    offer: (kind: ExecutorKind, list: () => Executor[]) => void sources.push({ kind, list }),
    all,
    find: (kind: string, id: string) => all(kind).find((executor) => executor.id === id),
  };
}

import { renamedExpressions } from './rename-node';
import type { WorkflowGraph } from './workflow-graph';

type Values = Readonly<Record<string, unknown>>;

/** Converts the current names of nodes to those in the saved workflow. */
export interface NamesOnSite {
  nameOf(nodeName: string): string;
  /** The values of a node's fields, in which expressions refer to other nodes. */
  fieldsOf(values: Values): Values;
  pinsOf(pinData: Values | undefined): Values | undefined;
  /** Replaces the saved names that a message of the site quotes. */
  messageOf(message: string): string;
}

const SAME_NAMES: NamesOnSite = {
  nameOf: (name) => name,
  fieldsOf: (values) => values,
  pinsOf: (pinData) => pinData,
  messageOf: (message) => message,
};

/**
 * The site learns a new name only with the next save. Until then, a request with that name would find no data. `saved`
 * is the graph that the site has.
 */
export function namesOnSite(
  saved: Pick<WorkflowGraph, 'nodes'> | null,
  graph: Pick<WorkflowGraph, 'nodes'>,
): NamesOnSite {
  const savedNames = new Map((saved?.nodes ?? []).map(({ id, name }) => [id, name]));
  const usedNames = new Set(savedNames.values());
  // A new node may have a name that still belongs to another one at the site. Its id is used instead, which is never a
  // name there.
  const onSite = graph.nodes.map(
    ({ id, name }) => [name, savedNames.get(id) ?? (usedNames.has(name) ? id : name), id] as const,
  );
  const renamed = onSite.filter(([name, known]) => name !== known);
  if (renamed.length === 0) return SAME_NAMES;

  const names = new Map(renamed.map(([name, known]) => [name, known]));
  const nameOf = (name: string) => names.get(name) ?? name;
  const shownNames = new Map(renamed.map(([name, known]) => [known, name]));
  return {
    nameOf,
    fieldsOf(values) {
      // Renames to the ids first, because two nodes may have exchanged their names.
      const byId = renamed.reduce<unknown>(
        (held, [name, , id]) => renamedExpressions(held, name, id),
        values,
      );
      return renamed.reduce((held, [, known, id]) => renamedExpressions(held, id, known), byId) as Values;
    },
    pinsOf: (pinData) =>
      pinData && Object.fromEntries(Object.entries(pinData).map(([name, pin]) => [nameOf(name), pin])),
    messageOf: (message) =>
      message.replace(/(?<=[「'"])[^「」'"]+(?=[」'"])/g, (known) => shownNames.get(known) ?? known),
  };
}

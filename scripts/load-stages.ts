import type { Rolldown } from 'vite';

interface Stage {
  name: string;
  module: string;
  /**
   * Leaves the stage's libraries to the build. A library may import all its parts, as Radix does, and the stage would
   * then carry the parts that only later screens use.
   */
  withoutLibraries?: boolean;
}

interface Stages {
  /** The small pages. Their code stays out of the stages, so that they load none. */
  apart: readonly string[];
  /** In the order in which the start loads them. */
  inOrder: readonly Stage[];
}

/**
 * Gathers in one file all that a stage imports and no earlier stage does. Left alone, the build cuts what the apps
 * share into a hundred small files, and asking for each of them holds the start up.
 */
export function loadStages(stages: Stages): Rolldown.CodeSplittingGroup {
  let stageOf: Map<string, string> | undefined;
  return {
    debugName: 'load-stages',
    includeDependenciesRecursively: false,
    name(id, graph) {
      stageOf ??= firstStages(stages, graph);
      return stageOf.get(id) ?? null;
    },
  };
}

function firstStages({ apart, inOrder }: Stages, graph: Rolldown.ChunkingContext): Map<string, string> {
  const taken = importsOf(apart, graph);
  const stageOf = new Map<string, string>();
  for (const { name, module, withoutLibraries } of inOrder) {
    for (const id of importsOf([module], graph)) {
      if (!taken.has(id) && !(withoutLibraries && id.includes('/node_modules/'))) stageOf.set(id, name);
      taken.add(id);
    }
  }
  return stageOf;
}

/** The modules, with all that they import at once. */
function importsOf(modules: readonly string[], graph: Rolldown.ChunkingContext): Set<string> {
  const found = new Set(modules);
  for (const id of found) for (const imported of graph.getModuleInfo(id)!.importedIds) found.add(imported);
  return found;
}

import type { Rolldown } from 'vite';

interface Stages {
  /** The scripts of the small pages. They are cut as the build likes, so that they load no more than they need. */
  apart: readonly string[];
  /** A name for each module that the start loads, in their order. */
  inOrder: Record<string, string>;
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
  for (const [stage, module] of Object.entries(inOrder)) {
    for (const id of importsOf([module], graph)) {
      if (!taken.has(id)) stageOf.set(id, stage);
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

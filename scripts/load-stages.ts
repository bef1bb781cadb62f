import type { Rolldown } from 'vite';

interface Stage {
  name: string;
  modules: readonly string[];
  /** Libraries of which the stage uses only a small part. They are left to the build, which adds just that part. */
  without?: RegExp;
}

interface Stages {
  /** The modules that the small pages use too. They get a separate file, so that those pages load no stage. */
  shared: { name: string; modules: readonly string[] };
  /** In the order in which the start loads them. */
  inOrder: readonly Stage[];
}

/**
 * Gathers in one file all that a stage imports and no earlier stage does. By default, the build splits what the apps
 * share into a hundred small files, and requesting each of them slows the start.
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

function firstStages({ shared, inOrder }: Stages, graph: Rolldown.ChunkingContext): Map<string, string> {
  const ofSmallPages = importsOf(shared.modules, graph);
  const seen = new Set<string>();
  const stageOf = new Map<string, string>();
  for (const { name, modules, without } of inOrder) {
    for (const id of importsOf(modules, graph)) {
      if (!seen.has(id) && !without?.test(id)) stageOf.set(id, ofSmallPages.has(id) ? shared.name : name);
      seen.add(id);
    }
  }
  return stageOf;
}

/** The modules and all that they import, directly or through others. Leaves out what is loaded later by `import()`. */
function importsOf(modules: readonly string[], graph: Rolldown.ChunkingContext): Set<string> {
  const found = new Set(modules);
  for (const id of found) {
    const { importedIds, code } = graph.getModuleInfo(id)!;
    for (const imported of importedIds) {
      if (!imported.includes(RADIX_INDEX)) found.add(imported);
      else for (const part of radixPartsNamedIn(code ?? '', imported, graph)) found.add(part);
    }
  }
  return found;
}

/** This module imports every part of Radix, also those that only later screens use. */
const RADIX_INDEX = '/node_modules/radix-ui/dist/';

/** `import { DropdownMenu } from 'radix-ui'` names `@radix-ui/react-dropdown-menu`. */
function radixPartsNamedIn(code: string, index: string, graph: Rolldown.ChunkingContext): string[] {
  const names = [...code.matchAll(/import \{([^}]*)\} from ['"]radix-ui/g)].flatMap(([, list]) =>
    list!.split(',').map((name) => name.trim().split(' ')[0]!),
  );
  const folders = names.map((name) => `/react-${name.replace(/\B[A-Z]/g, '-$&').toLowerCase()}/`);
  return graph
    .getModuleInfo(index)!
    .importedIds.filter((id) => folders.some((folder) => id.includes(folder)));
}

import type { QueryClient } from '@tanstack/react-query';
import type { LocalWorkspaceStore } from '@velmora/sync/local-workspace-store/local-workspace-store';
import { onTestFinished } from 'vitest';

const CONSOLE_METHODS = ['log', 'info', 'debug', 'warn', 'error'] as const;

/** Looks for a secret in every place where the program could leave one. Call it before the secret is typed. */
export function watchSecretTraces(store: LocalWorkspaceStore, cache: () => QueryClient) {
  const lines: string[] = [];
  for (const method of CONSOLE_METHODS) {
    const original = console[method];
    console[method] = (...parts: unknown[]) => {
      lines.push(parts.map((part) => (typeof part === 'string' ? part : written(part))).join(' '));
      original(...parts);
    };
    onTestFinished(() => void (console[method] = original));
  }

  const places: Record<string, () => string | Promise<string>> = {
    page: () =>
      document.documentElement.outerHTML +
      [...document.querySelectorAll<HTMLInputElement>('input, textarea')]
        .map(({ value }) => value)
        .join('\n'),
    'query cache': () =>
      written([
        cache()
          .getQueryCache()
          .getAll()
          .map(({ queryKey, state }) => [queryKey, state]),
        cache()
          .getMutationCache()
          .getAll()
          .map(({ state }) => state),
      ]),
    storage: () => written([{ ...localStorage }, { ...sessionStorage }]),
    'local database': async () => {
      const database = await store.openLocal();
      const tables = await database.getAll<{ name: string }>(
        `SELECT name FROM sqlite_master WHERE type = 'table'`,
      );
      return written(await Promise.all(tables.map(({ name }) => database.getAll(`SELECT * FROM "${name}"`))));
    },
    address: () => location.href + written(history.state),
    console: () => lines.join('\n'),
  };

  /** Returns the names of the places that contain the words. */
  return async (words: string): Promise<string[]> => {
    const found = await Promise.all(
      Object.entries(places).map(async ([name, read]) => ((await read()).includes(words) ? name : null)),
    );
    return found.filter((name) => name !== null);
  };
}

const written = (value: unknown): string =>
  JSON.stringify(value, (_, part: unknown) =>
    part instanceof Error ? { ...part, message: part.message, stack: part.stack } : part,
  ) ?? '';

import { readFileSync } from 'node:fs';
import type { Endpoint } from '@velmora/core/http/endpoint';

export interface DeclaredRequest {
  endpoint: Endpoint;
  /** The file that declares it, from the project's folder. */
  file: string;
}

const FILES = import.meta.glob(['../../packages/core/src/**/*.ts', '!**/*.test.ts', '!**/http/endpoint.ts']);

/** Finds every endpoint that a file of `core` exports, by itself or in a record. */
export async function declaredRequests(): Promise<DeclaredRequest[]> {
  const found = new Map<string, DeclaredRequest>();
  const visited = new Set<unknown>();

  const visit = (value: unknown, file: string, depth = 0) => {
    if (typeof value !== 'object' || value === null || visited.has(value) || depth > 3) return;
    visited.add(value);
    if ('method' in value && 'path' in value && 'answer' in value) {
      const endpoint = value as Endpoint;
      const key = `${endpoint.path} ${endpoint.method}`;
      if (endpoint.path.startsWith('/') && !found.has(key)) found.set(key, { endpoint, file });
      return;
    }
    for (const each of Object.values(value)) visit(each, file, depth + 1);
  };

  for (const [path, load] of Object.entries(FILES)) {
    const file = path.replace('../../', '');
    if (!readFileSync(file, 'utf8').includes('endpoint({')) continue;
    for (const value of Object.values((await load()) as object)) visit(value, file);
  }
  return [...found].sort(([one], [other]) => (one < other ? -1 : 1)).map(([, request]) => request);
}

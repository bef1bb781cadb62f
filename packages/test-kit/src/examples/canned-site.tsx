/*
 * Supplies the contexts that hooks need for HTTP, platform and query cache, with canned data
 * behind them. Children request as usual, and the answers come from memory.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { systemTimers } from '@velmora/core/time/timers';
import { HttpClientContext } from '@velmora/hooks/http/http-client-context';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { createWorkspaceQueryClient } from '@velmora/hooks/platform/workspace-query-client';
import { useState, type ReactNode } from 'react';
import { createTestPlatform } from '../apps/test-platform';

/**
 * Replaces the site for examples: a request for a path in `answers` gets that answer, and any other fails as if
 * offline.
 */
export function CannedSite({ answers, children }: { answers: Record<string, unknown>; children: ReactNode }) {
  // Built once per mount, so the cache survives renders. `json` keeps the first `answers`; a later
  // change of that prop has no effect until a remount.
  const [{ http, cache, platform }] = useState(() => {
    const json = async (address: string) => {
      // The query is dropped: "/pages?limit=5" looks up "/pages".
      const path = address.split('?')[0]!;
      // Testing with `in` lets null count as an answer.
      if (!(path in answers)) throw new TypeError('Failed to fetch');
      return answers[path];
    };
    const http: HttpClient = {
      json,
      // Goes through `json`, so an unknown path rejects here too.
      send: async (address) => Response.json(await json(address)),
      timers: systemTimers,
    };
    // `linkOpening` comes after the spread so that it replaces the test platform's own.
    const platform = {
      ...createTestPlatform('https://velmora.example').platform,
      linkOpening: { open: async () => false },
    };
    return { http, cache: createWorkspaceQueryClient(), platform };
  });
  return (
    <PlatformContext value={platform}>
      <HttpClientContext value={http}>
        <QueryClientProvider client={cache}>{children}</QueryClientProvider>
      </HttpClientContext>
    </PlatformContext>
  );
}

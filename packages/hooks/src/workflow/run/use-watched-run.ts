import type { QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { SocketHolder } from '@velmora/core/web/collab/collab-socket';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { EditorStore } from '../editor-store';
import { createRunListStore, type RunListStore } from './run-list-store';
import { createWorkflowRunParts, type WorkflowRunParts } from './run-parts';
import type { RunState, RunStateStore } from './run-state';

export interface WatchedRun extends WorkflowRunParts {
  runList: RunListStore;
}

export interface WatchedRunOptions {
  editor: EditorStore;
  http: HttpClient;
  /** Null outside the shell. */
  socket: SocketHolder | null;
  queryClient: QueryClient;
}

/** The run that the workflow app watches. The object stays the same while the app is mounted. */
export function useWatchedRun({ editor, http, socket, queryClient }: WatchedRunOptions): WatchedRun {
  const [watched] = useState((): WatchedRun => {
    const runList = createRunListStore();
    const options = { http, queryClient, editor, socket, runList };
    return { runList, ...createWorkflowRunParts(options) };
  });
  useEffect(() => {
    // Connects the socket in advance, because otherwise the first run would begin without events.
    socket?.ready().catch(() => {});
    const unfollow = watched.flows.followLostRuns();
    return () => {
      unfollow();
      watched.flows.forget();
      watched.stream.leave();
    };
  }, [socket, watched]);
  return watched;
}

/** Selects a value from the state of the watched run. The component is drawn again only when it changes. */
export const useRunState = <Part>(store: RunStateStore, selector: (state: RunState) => Part): Part =>
  useStore(store, selector);

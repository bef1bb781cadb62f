/*
 * Downloads files of a run and keeps the error messages by file id. A press marks the id as under
 * way, clears its old message, waits for the request and stores the message that this returns, if
 * there is one. The hook makes one store for each component that calls it, so two lists share
 * neither messages nor the guard against double presses.
 */
import { downloadRunFile, type RunFileDownloadParts } from '@velmora/core/workflow/run/run-file-requests';
import type { RunFileLine } from '@velmora/core/workflow/run/run-files';
import { useState } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { useHttpClient } from '../../http/http-client-context';
import { useSiteFileDownload } from '../../platform/platform-context';

type DownloadedFile = Pick<RunFileLine, 'id' | 'fileName'>;

export interface RunFileDownloads {
  /** The error messages by file id. */
  errors: ReadonlyMap<string, string>;
  /** Does nothing while the same file is being downloaded. */
  download(file: DownloadedFile): Promise<void>;
}

export function createRunFileDownloadStore(parts: RunFileDownloadParts): StoreApi<RunFileDownloads> {
  const underWay = new Set<string>();
  return createStore((set, get) => {
    const setError = (id: string, error: string | undefined) => {
      // The map is copied, because a change inside the old one would leave its reference equal and
      // cause no render.
      const errors = new Map(get().errors);
      if (error === undefined) errors.delete(id);
      else errors.set(id, error);
      set({ errors });
    };
    return {
      errors: new Map(),
      async download(file) {
        if (underWay.has(file.id)) return;
        underWay.add(file.id);
        setError(file.id, undefined);
        setError(file.id, await downloadRunFile(parts, file));
        underWay.delete(file.id);
      },
    };
  });
}

/** The downloads of one list of files. */
export function useRunFileDownload(): RunFileDownloads {
  const http = useHttpClient();
  const fileDownload = useSiteFileDownload();
  const [store] = useState(() => createRunFileDownloadStore({ http, fileDownload }));
  return useStore(store);
}

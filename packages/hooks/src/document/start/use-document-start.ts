import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { useLatest } from '../../shared/use-latest';
import { createDocumentStartState, type DocumentStarted } from './document-start-state';
import type { DocumentStartup } from './document-startup';
import { type DocumentHost, startDocument } from './start-document';

/**
 * Runs one visit of the documents while the component is mounted. It only starts again if `host` has another person.
 */
export function useDocumentStart(parts: DocumentStartup, host: DocumentHost): DocumentStarted {
  const [state] = useState(createDocumentStartState);
  const http = useHttpClient();
  const latestHost = useLatest(host);
  const { personId } = host;

  useEffect(
    () => startDocument({ parts, http, personId, host: latestHost.read }, state),
    [parts, http, personId, latestHost, state],
  );
  return useStore(state);
}

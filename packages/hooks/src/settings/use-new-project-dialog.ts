import { useQuery, useQueryClient } from '@tanstack/react-query';
import { newProjectErrorLine, projectSearchView } from '@velmora/core/settings/new-project-dialog';
import type { NewProjectOutcome } from '@velmora/core/settings/new-project-requests';
import { PROJECT_LIST_ADDRESS } from '@velmora/core/settings/project-list-address';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { reloadListTable } from '../list-table/reload-list-table';
import { useLateRefusal } from '../form/use-late-refusal';
import { useTypingPause } from '../shared/use-typing-pause';
import { createNewProjectStore } from './new-project-store';
import { buildProject, joinToOutcome, projectSearchQuery } from './use-new-project';

/**
 * The state of an open 新增專案 dialog. A request may end after the dialog was closed. The list of projects is then still
 * read again, and a refusal is reported, but the caller must not open the project.
 */
export function useNewProjectDialog(onRefusedLate: (words: string) => void) {
  const http = useHttpClient();
  const cache = useQueryClient();
  const [store] = useState(() => {
    // Also done after a failure, because the site may have processed a request whose response was lost.
    const listed = (outcome: Promise<NewProjectOutcome>) =>
      outcome.finally(() => void reloadListTable(cache, PROJECT_LIST_ADDRESS));
    return createNewProjectStore({
      build: (name) => listed(buildProject(http, name)),
      join: (id) => listed(joinToOutcome(http, id)),
    });
  });
  const dialog = useStore(store);
  useLateRefusal({
    form: store,
    isSending: ({ busy }) => busy,
    refusalOf: ({ error }) => error,
    nameOf: ({ askedFor }) => askedFor,
    tell: onRefusedLate,
  });
  const search = useQuery(projectSearchQuery(http, dialog.query, dialog.searchEnabled));
  const pause = useTypingPause(dialog.settleQuery, 300);

  return {
    ...dialog,
    ...projectSearchView(search),
    errorLine: newProjectErrorLine(dialog.error, search, dialog.dismissedFailureAt),
    pickTab: (word: string) => dialog.pickTab(word, search.errorUpdatedAt),
    typeQuery(words: string) {
      dialog.typeQuery(words);
      pause.typed(words);
    },
  };
}

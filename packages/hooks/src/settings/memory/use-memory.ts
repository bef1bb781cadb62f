import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  addMemoryFact,
  changeMemoryFact,
  clearMemory,
  deleteMemoryFact,
  type Memory,
  type MemoryFact,
  readMemory,
  saveMemorySwitch,
} from '@velmora/core/settings/memory/memory-requests';
import {
  CLEAR_MEMORY_WORDS,
  DELETE_MEMORY_WORDS,
  factNumberWords,
  MEMORY_SWITCH_LABEL,
} from '@velmora/core/settings/memory/memory-words';
import { useState } from 'react';
import { useSaveAfterLeave } from '../../form/use-save-after-leave';
import { replaceCached } from '../../http/change-cached';
import { useHttpClient } from '../../http/http-client-context';
import { useErrorUntilRead } from '../../http/reread-if-unsure';

export const MEMORY_KEY = ['settings', 'memory'] as const;

export const memoryQuery = (http: HttpClient) =>
  queryOptions({ queryKey: MEMORY_KEY, queryFn: () => readMemory(http) });

export const useMemory = () => useQuery(memoryQuery(useHttpClient()));

export const useMemorySwitch = () =>
  useMemoryWrite((http, enabled: boolean) => saveMemorySwitch(http, enabled), MEMORY_SWITCH_LABEL);

export const useAddMemoryFact = () => useMemoryWrite((http, text: string) => addMemoryFact(http, text));

export const useClearMemory = () => useMemoryWrite<void>(clearMemory, CLEAR_MEMORY_WORDS);

/** The state of one fact. `draft` is null while it is not being edited. */
export function useMemoryFactEdit(fact: MemoryFact) {
  const [draft, setDraft] = useState<string | null>(null);
  /** The text with which the edit began. Null once a save was sent, because the site may have another one since. */
  const [opened, setOpened] = useState<string | null>(null);
  const change = useMemoryWrite((http, text: string) => changeMemoryFact(http, fact.id, text));
  const removal = useMemoryWrite<void>(
    (http) => deleteMemoryFact(http, fact.id),
    `${DELETE_MEMORY_WORDS} ${factNumberWords(fact.number)}`,
  );

  const removalError = useErrorUntilRead(removal, MEMORY_KEY);

  function showDraft(text: string | null) {
    if (change.isError) change.reset();
    if (removal.isError) removal.reset();
    setDraft(text);
  }

  return {
    draft,
    isSaving: change.isPending,
    hasUnsaved: draft !== null && draft !== fact.text && !(isBeingSent(change) && draft === change.variables),
    isRemoving: removal.isPending,
    error: change.error ?? removalError,
    startEditing() {
      setOpened(fact.text);
      showDraft(fact.text);
    },
    setDraft: showDraft,
    cancelEditing: () => showDraft(null),
    /** If the person has typed more during the save, the input stays open. */
    save(text: string) {
      // Sending an unchanged text would undo what another window or an agent has changed.
      if (text === opened) return showDraft(null);
      setOpened(null);
      change.mutate(text, { onSuccess: () => setDraft((now) => (now === text ? null : now)) });
    },
    remove: () => removal.mutate(),
  };
}

/** A write that still waits for an earlier one is paused. It would be lost if the window closed. */
export const isBeingSent = ({ isPending, isPaused }: { isPending: boolean; isPaused: boolean }) =>
  isPending && !isPaused;

/**
 * Each response contains the whole memory. The requests are sent one after another, because a late response would
 * revert the next change.
 */
function useMemoryWrite<Given>(
  write: (http: HttpClient, given: Given) => Promise<Memory>,
  /** Names the change in the toast for a refusal that comes after the person has left the tab. */
  name?: string,
) {
  const http = useHttpClient();
  const cache = useQueryClient();
  const saveAfterLeave = useSaveAfterLeave(name);
  return useMutation({
    scope: { id: 'memory' },
    mutationFn: (given: Given) => saveAfterLeave(write(http, given), typeof given === 'string' ? given : ''),
    onSuccess: (memory) => replaceCached(cache, MEMORY_KEY, memory),
  });
}

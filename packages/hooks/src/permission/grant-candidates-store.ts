import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { GranteeCandidate, GranteeKind } from '@velmora/core/permission/permission-answer';
import type { CandidateStatus } from '@velmora/core/permission/permission-draft';
import type { GranteeReads } from '@velmora/core/permission/permission-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface GrantCandidatesState {
  status: CandidateStatus;
  kinds: readonly GranteeKind[];
  candidates: readonly GranteeCandidate[];
  /** Never rejects. Only the newest call counts. */
  load(address: string): Promise<void>;
}

/** The people and groups that can be added in one place. */
export function createGrantCandidatesStore(
  readCandidates: GranteeReads['readCandidates'],
): StoreApi<GrantCandidatesState> {
  const gate = createLatestGate();
  return createStore<GrantCandidatesState>((set) => ({
    status: 'idle',
    kinds: [],
    candidates: [],
    async load(address) {
      const isNewest = gate.begin();
      set({ status: 'loading' });
      const answer = await readCandidates(address).catch(() => null);
      if (!isNewest()) return;
      set({
        status: answer ? 'ready' : 'failed',
        kinds: answer?.kinds ?? [],
        candidates: answer?.candidates ?? [],
      });
    },
  }));
}

import { updateRow } from '@velmora/core/custom-data/row/row-requests';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createListeners } from '@velmora/core/async/listeners';
import { createStore } from 'zustand/vanilla';
import { RequiredCardEmpty } from '../row-modal/row-creation';
import type { RowBodyHandle, RowBodyPortState, RowBodySnapshot } from './row-body-port';
import type { RowBodySaves, RowModalBody, RowModalBodyOptions } from './row-modal-body-parts';

const NOTHING_HELD: RowBodySnapshot = { loaded: false, filled: false };

export function createRowModalBody(options: RowModalBodyOptions): RowModalBody {
  const { http, creation, hint, canEdit, preventsCreation, recheckHold } = options;
  const snapshot = createStore(() => NOTHING_HELD);
  const listeners = createListeners<[state: RowBodyPortState, previous: RowBodyPortState]>();
  let attached: { handle: RowBodyHandle; saves: RowBodySaves } | null = null;
  let hasRealEdit = false;
  let reported = stateNow();

  function stateNow(): RowBodyPortState {
    return { rowId: creation.rowId(), through: options.through(), bodyRequired: options.bodyRequired() };
  }

  function reportState(): void {
    const [previous, state] = [reported, stateNow()];
    if (holdsSameData(previous, state)) return;
    reported = state;
    listeners.tell(state, previous);
  }

  creation.store.subscribe(({ createdId }, before) => {
    if (createdId !== null && before.createdId === null) reportState();
  });

  function takeSnapshot(next: RowBodySnapshot): void {
    if (!holdsSameData(next, snapshot.getState())) snapshot.setState(next);
  }

  async function saveCopy(content: BodyDoc): Promise<void> {
    hint.set('saving');
    try {
      const fresh = await creation.withRow((id) =>
        updateRow(http, id, { content }, options.socketId(), options.through()),
      );
      hint.set('saved');
      options.showSavedRow(fresh, { content: fresh.content });
    } catch (error) {
      hint.set('error');
      throw error;
    }
  }

  /** Whether a new row contains only its Default Value, so that nothing would be lost. */
  const isDraftAsSeeded = () => creation.isDraft() && !hasRealEdit;

  const savesOf = ({ flush, waiting }: RowBodyHandle): RowBodySaves => {
    const store = createStore(() => ({ heldWaits: false }));
    return {
      store,
      flush,
      waiting: () => waiting() && !isDraftAsSeeded(),
      hasRealEdit: () => hasRealEdit,
      releaseHeld() {
        store.setState({ heldWaits: false });
        void flush();
      },
    };
  };

  return {
    snapshot,
    savesNow: () => attached?.saves ?? null,
    afterCheck: reportState,
    showRestoredBody: (body) => attached?.handle.showRestoredBody(body),
    async sendLastChanges() {
      const handle = attached?.handle;
      handle?.stop();
      await handle?.flush();
    },

    port: {
      state: () => reported,
      subscribe: listeners.on,
      requireRow: () =>
        creation
          .withRow((id) => id)
          .catch((error: unknown) => {
            if (error instanceof RequiredCardEmpty) options.revealHold();
            throw error;
          }),
      holdsBody: () => creation.isDraft() && (preventsCreation() || !hasRealEdit),
      saveCopy,
      rowTouched: () => void options.readAgain(),

      docChanged(kind, next) {
        takeSnapshot(next);
        if (kind === 'edit' && canEdit()) {
          hasRealEdit = true;
          if (preventsCreation()) attached?.saves.store.setState({ heldWaits: true });
        }
        recheckHold();
      },
      bodyChanged(next) {
        takeSnapshot(next);
        recheckHold();
      },

      attach(handle) {
        const own = { handle, saves: savesOf(handle) };
        const stopListening = own.saves.store.subscribe(recheckHold);
        attached = own;
        return () => {
          stopListening();
          // If the component was mounted twice, only the newer one stays attached.
          if (attached !== own) return;
          attached = null;
          takeSnapshot(NOTHING_HELD);
        };
      },
    },
  };
}

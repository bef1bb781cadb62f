import { bodyIsFilled } from '@velmora/core/custom-table/field/filled-value';
import { isBodySeed, isUndoOrRedo } from '@velmora/core/document/body-transaction';
import type { LiveBody } from '../../live-body/live-body';
import type { RowBodySnapshot } from './row-body-port';
import { createRowLiveBody, type RowLiveBodyOptions } from './row-live-body';

export interface RowBodyMount {
  liveBody: LiveBody;
  /** Must be called at each change of the editor's document. */
  onDocChanged(change: { transaction: unknown }): void;
  stop(): void;
}

/** Connects a live body with the dialog of its row, while the dialog is mounted. */
export function mountRowBody(options: RowLiveBodyOptions): RowBodyMount {
  const { port, latest } = options;
  const liveBody = createRowLiveBody(options);
  const { cachedCopy } = liveBody;
  const readBody = () => latest().readBody();
  let isStopped = false;

  const snapshot = (): RowBodySnapshot => ({
    loaded: liveBody.getState().bodyLoaded,
    filled: port.state().bodyRequired && bodyIsFilled(readBody()),
  });

  const stopFollowing = port.subscribe((state, before) => {
    if (state.rowId !== null && before.rowId === null) {
      liveBody.join();
      // The Default Value of a new row is saved together with the row, even if the dialog was closed meanwhile.
      void cachedCopy.flush();
    }
    if (!isStopped && state.bodyRequired && !before.bodyRequired) port.bodyChanged(snapshot());
  });
  const stopListening = liveBody.subscribe(({ bodyLoaded }, before) => {
    if (bodyLoaded && !before.bodyLoaded) port.bodyChanged(snapshot());
  });
  const release = port.attach({
    flush: liveBody.flush,
    waiting: () => (isStopped ? cachedCopy.waiting() : liveBody.cachedCopyWaiting()),
    showRestoredBody: liveBody.showRestoredBody,
    stop,
  });

  function stop(): void {
    if (isStopped) return;
    isStopped = true;
    if (port.state().rowId !== null) stopFollowing();
    stopListening();
    liveBody.stop();
    release();
  }

  return {
    liveBody,
    stop,
    onDocChanged({ transaction }) {
      if (isStopped) return;
      if (liveBody.isRemoteChange(transaction) && !isUndoOrRedo(transaction))
        return port.bodyChanged(snapshot());
      if (latest().mayEdit()) cachedCopy.queueRead(readBody);
      port.docChanged(isBodySeed(transaction) ? 'seed' : 'edit', snapshot());
    },
  };
}

import type { ToastStoreState } from '@velmora/shell/frame/toast/toast-store';
import type { StoreApi } from 'zustand/vanilla';
import { UPDATE_TEXTS } from '../../shared/update-texts';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { followReadyUpdate } from '../title-bar/follow-ready-update';

/** Offers to restart into a new build, as soon as one is ready. Returns the function that ends this. */
export function offerTheReadyUpdate(
  updates: VelmoraDesktop['updates'],
  toasts: Pick<StoreApi<ToastStoreState>, 'getState'>,
): () => void {
  let removeToast = () => {};
  return followReadyUpdate(updates, (update) => {
    removeToast();
    if (!update) return;
    const { way } = update;
    removeToast = toasts.getState().show({
      title: UPDATE_TEXTS[way].readyTitle,
      description: UPDATE_TEXTS[way].readyDetail,
      action: { label: '立即重新啟動', run: () => void updates.restartNow() },
      // The toast interrupts nobody, so it stays until the person has decided.
      persistent: true,
    });
  });
}

/*
 * Draws what a chat app shows while it has no config: a waiting screen, or an offline screen whose
 * button calls `onRetry`. The waiting screen follows the device troubles of the page, so its words
 * change by themselves when the local storage fails or works again.
 */
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { createDeviceTroubles } from '@velmora/sync/local-workspace-store/device-troubles';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Spinner } from '@velmora/ui/status/spinner';
import { useContext } from 'react';
import { useStore } from 'zustand';

/**
 * `useStore` needs a store on every draw, even where there are no page services. A single one for
 * the module keeps the subscription the same between draws.
 */
const NO_TROUBLES = createDeviceTroubles();

export function ChatConfigLoading() {
  const page = useContext(PageServicesContext);
  const storageFails = useStore(
    page?.deviceTroubles ?? NO_TROUBLES,
    ({ storageFailedAt }) => storageFailedAt !== null,
  );
  return (
    <div role="status" className="flex h-full flex-col items-center justify-center gap-4 text-muted">
      <Spinner size="12" />
      {storageFails ? '這台電腦的儲存空間打不開，磁碟可能滿了。清出空間後會自動繼續。' : '載入中...'}
    </div>
  );
}

export function ChatConfigOffline({ onRetry }: { onRetry(): void }) {
  return (
    <div className="mx-auto flex h-full max-w-sm flex-col items-center justify-center gap-4 p-6 text-center">
      <Icon name="wifiOff" className="size-14 rounded-full bg-warning-wash text-2xl text-warning-ink" />
      <h1 className="text-xl font-semibold">無法連線</h1>
      <p className="text-muted">
        目前無法連線到伺服器
        <br />
        請檢查你的網路連線後重試
      </p>
      <Button onClick={onRetry}>
        <Icon name="refresh" />
        重試
      </Button>
    </div>
  );
}

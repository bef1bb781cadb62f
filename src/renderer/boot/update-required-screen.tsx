import { StartScreen } from '@velmora/shell/screens/start-screen';
import { Button } from '@velmora/ui/button/button';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { useReadyUpdate } from '../title-bar/follow-ready-update';

export interface UpdateRequiredScreenProps {
  /** The message from the site. */
  message: string;
  updateUrl: string | null;
  onOpenDownloadPage(address: string): void;
  updates?: VelmoraDesktop['updates'];
}

/** Shown when the site no longer supports this build. The person cannot leave it. */
export function UpdateRequiredScreen(props: UpdateRequiredScreenProps) {
  const { message, updateUrl, onOpenDownloadPage, updates } = props;
  const readyUpdate = useReadyUpdate(updates);
  return (
    <StartScreen testId="update-required-screen" title="需要更新" description={message}>
      <div className="flex w-60 flex-col gap-2">
        {readyUpdate && <Button onClick={() => void updates?.restartNow()}>立即重新啟動</Button>}
        {updateUrl !== null && (
          <Button variant={readyUpdate ? 'outline' : 'primary'} onClick={() => onOpenDownloadPage(updateUrl)}>
            前往下載頁
          </Button>
        )}
      </div>
    </StartScreen>
  );
}

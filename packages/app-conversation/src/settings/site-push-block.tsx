import { settingsPath } from '@velmora/core/settings/settings-tabs';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';

export function SitePushBlock() {
  const address = useSitePages().address(settingsPath('conversation'));
  return (
    <div>
      <StatusText>桌面版以電腦的通知提醒新訊息。瀏覽器的推播通知，請在網頁版設定。</StatusText>
      <Button asChild variant="link">
        {/* This opens a new window, because the work of the AI agents on this computer stops when this window is
            about to leave its page. */}
        <a href={address} target="_blank" rel="noopener noreferrer">
          在網頁版設定
        </a>
      </Button>
    </div>
  );
}

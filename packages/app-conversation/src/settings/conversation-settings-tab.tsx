import {
  FONT_SIZE_LABEL,
  fontSizeOptions,
  isFontSize,
  isSendMethod,
  sendMethodOptions,
} from '@velmora/core/conversation/chat-display-settings';
import { settingsPath } from '@velmora/core/settings/settings-tabs';
import { chatDisplaySettingsStore } from '@velmora/core/web/chat-display-settings-store';
import { PUSH_SECTION_LABEL } from '@velmora/core/web/push/push-words';
import { useConversationChatStartup } from '@velmora/hooks/conversation/chat/conversation-chat-startup';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';
import { Button } from '@velmora/ui/button/button';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { useStore } from 'zustand';

/** The desktop program has no web push, and never loads this. */
const WebPushBlock = lazyPart(async () => (await import('./web-push-block')).WebPushBlock);

const SEND_METHOD_LABEL = '傳訊方式';
const SEND_METHOD_PILLS = sendMethodOptions.map(({ value, label, description }) => ({
  value,
  label,
  tooltip: description,
}));

/** The 對話 tab of the settings. Its settings are stored on this device, and apply to the AI chat too. */
export function ConversationSettingsTab() {
  const { fontSize, sendMethod, setFontSize, setSendMethod } = useStore(chatDisplaySettingsStore);
  const { webPush } = useConversationChatStartup().notifications;

  return (
    <div className="max-w-160 space-y-6">
      <Label label={FONT_SIZE_LABEL} size="base">
        <RadioGroup
          aria-label={FONT_SIZE_LABEL}
          options={fontSizeOptions}
          value={fontSize}
          onValueChange={(size) => isFontSize(size) && setFontSize(size)}
        />
      </Label>
      <Label label={SEND_METHOD_LABEL} size="base">
        <RadioGroup
          aria-label={SEND_METHOD_LABEL}
          options={SEND_METHOD_PILLS}
          value={sendMethod}
          onValueChange={(method) => isSendMethod(method) && setSendMethod(method)}
        />
      </Label>
      <Label label={PUSH_SECTION_LABEL} size="base">
        {webPush ? <WebPushBlock /> : <SitePushBlock />}
      </Label>
    </div>
  );
}

function SitePushBlock() {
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

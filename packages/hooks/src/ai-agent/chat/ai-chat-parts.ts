import type { AiChatAppName } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { ModelOffer } from '@velmora/core/ai-agent/send-box/model-pick';
import type { LocalMemory, PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import type { Timers } from '@velmora/core/time/timers';
import type { TakeoverNotice } from '@velmora/core/web/notification/takeover-notifications';
import type { ChatParts } from '../../chat/chat-parts';

/** What an AI chat store and the stores of its visits need. The AI agent and the Coding App have one each. */
export interface AiChatParts
  extends
    ChatParts,
    Pick<PlatformInterfaces, 'thisComputer' | 'folderPicking' | 'soundPlaying' | 'currentTimeZone'> {
  localMemory: LocalMemory;
  /** The app for which the last chosen Agent is remembered. Defaults to "ai-agent". */
  app?: AiChatAppName;
  modelOffer(): ModelOffer;
  /** Opens an address of the program, also while another app is on screen. */
  openAddress?(address: string): void;
  showTakeoverNotification?(takeover: TakeoverNotice): void;
  /** Defaults to the system's timers. */
  timers?: Timers;
}

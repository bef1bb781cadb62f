import { readFeatures } from '../web/features';
import { readSiteUrl } from '../web/site-url';

export interface ChatOption {
  value: string;
  label: string;
  /** The one line that a menu shows under the label. */
  description?: string;
}

export interface ChatModel extends ChatOption {
  /** Who made the model: its icon is drawn from it. */
  lab: string;
  /** The words of the Thinking Levels that it takes, in its own order. */
  thinkingLevels?: string[];
}

/** An Agent that the person may talk to. */
export interface OfferedAgent {
  id: string;
  name: string;
  description?: string | null;
  tag?: string | null;
  /** The Default Agent answers while no card of the Agent Picker is picked. */
  isDefault?: boolean;
  starterPrompts?: string[];
  supportedModels?: ChatModel[];
  /** The model that the site runs when nothing picks one. */
  defaultModel?: string | null;
  allowsConversation?: boolean;
  allowsCoding?: boolean;
  /** A workflow answers for this Agent, so it takes no Task Mode. */
  answeredByWorkflow?: boolean;
}

/** The chat's start as a link or another screen asked for it. */
export interface ChatInit {
  initMessage?: string;
  initAgent?: string;
  initModel?: string;
}

/** What the site's answer and the config made from it have alike. */
interface HandedOn {
  conversationTypes?: unknown;
  geminiModels?: ChatModel[];
  /** The levels that the send box offers. */
  thinkingLevels?: ChatOption[];
  agents?: OfferedAgent[];
  currentUserId?: string;
  apiBaseUrl?: string;
  isLoggedIn?: boolean;
  loginUrl?: string;
  logoutUrl?: string;
  currentUserName?: string;
  currentUserEmail?: string;
  currentUserAvatarUrl?: string;
}

/** The site's answer. An older one, or a copy kept from before, lacks some of the fields. */
export interface ClientConfig extends HandedOn {
  allThinkingLevels?: ChatOption[];
  currentUserIsSuperAdmin?: boolean;
  powersyncUrl?: string;
  features?: unknown;
  siteUrl?: unknown;
  cloudEnvironments?: unknown;
  workKinds?: ChatOption[];
}

/** What a chat app opens with: its person, and what the chat offers. */
export interface ChatConfig extends HandedOn, ChatInit {
  /** Every level, by which a message's own is named. */
  allThinkingLevels: ChatOption[];
  unreadCount: number;
  currentUserIsSuperAdmin: boolean;
  messageToken?: string;
  powersyncUrl: string;
  /** The names of the Feature Flags that are on. */
  features: string[];
  /** The origin at which people open the site. */
  siteUrl?: string;
  cloudEnvironments: boolean;
  workKinds: ChatOption[];
}

export function chatConfigOf(answer: ClientConfig, init: ChatInit, messageToken: string | null): ChatConfig {
  return {
    ...answer,
    allThinkingLevels: answer.allThinkingLevels ?? [],
    unreadCount: 0,
    currentUserIsSuperAdmin: answer.currentUserIsSuperAdmin ?? false,
    initMessage: init.initMessage,
    initAgent: init.initAgent,
    initModel: init.initModel,
    messageToken: messageToken ?? undefined,
    powersyncUrl: answer.powersyncUrl ?? '',
    features: readFeatures(answer.features),
    siteUrl: readSiteUrl(answer.siteUrl) ?? undefined,
    cloudEnvironments: answer.cloudEnvironments === true,
    workKinds: answer.workKinds ?? [],
  };
}

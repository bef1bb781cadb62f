import { readFeatures } from '../web/features';
import { readSiteUrl } from '../web/site-url';

export interface ChatOption {
  value: string;
  label: string;
}

export interface ChatModel extends ChatOption {
  /** Who made the model: its icon is drawn from it. */
  lab: string;
}

/** The chat's start as a link or another screen asked for it. */
export interface ChatInit {
  initMessage?: string;
  initAgent?: string;
  initModel?: string;
}

/** The site's answer. An older one, or a copy kept from before, lacks some of the fields. */
export interface ClientConfig {
  conversationTypes?: unknown;
  geminiModels?: ChatModel[];
  thinkingLevels?: ChatOption[];
  allThinkingLevels?: ChatOption[];
  agents?: Record<string, unknown>[];
  currentUserId?: string;
  apiBaseUrl?: string;
  isLoggedIn?: boolean;
  loginUrl?: string;
  logoutUrl?: string;
  currentUserName?: string;
  currentUserEmail?: string;
  currentUserIsSuperAdmin?: boolean;
  currentUserAvatarUrl?: string;
  powersyncUrl?: string;
  features?: unknown;
  siteUrl?: unknown;
  cloudEnvironments?: unknown;
  workKinds?: ChatOption[];
}

/** What a chat app opens with: its person, and what the chat offers. */
export interface ChatConfig extends ChatInit {
  conversationTypes?: unknown;
  geminiModels?: ChatModel[];
  /** The levels that the send box offers. */
  thinkingLevels?: ChatOption[];
  /** Every level, by which a message's own is named. */
  allThinkingLevels: ChatOption[];
  agents?: Record<string, unknown>[];
  unreadCount: number;
  currentUserId?: string;
  apiBaseUrl?: string;
  isLoggedIn?: boolean;
  loginUrl?: string;
  logoutUrl?: string;
  currentUserName?: string;
  currentUserEmail?: string;
  currentUserIsSuperAdmin: boolean;
  currentUserAvatarUrl?: string;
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
    conversationTypes: answer.conversationTypes,
    geminiModels: answer.geminiModels,
    thinkingLevels: answer.thinkingLevels,
    allThinkingLevels: answer.allThinkingLevels ?? [],
    agents: answer.agents,
    unreadCount: 0,
    currentUserId: answer.currentUserId,
    apiBaseUrl: answer.apiBaseUrl,
    isLoggedIn: answer.isLoggedIn,
    loginUrl: answer.loginUrl,
    logoutUrl: answer.logoutUrl,
    currentUserName: answer.currentUserName,
    currentUserEmail: answer.currentUserEmail,
    currentUserIsSuperAdmin: answer.currentUserIsSuperAdmin ?? false,
    currentUserAvatarUrl: answer.currentUserAvatarUrl,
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

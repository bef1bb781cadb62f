import type { InferOutput } from 'valibot';
import { readFeatures } from '../web/start-up/features';
import { readSiteUrl } from '../web/start-up/site-url';
import type { ChatModelShape, ChatOptionShape, ClientConfigShape, OfferedAgentShape } from './client-config';

export type ChatOption = InferOutput<typeof ChatOptionShape>;
export type ChatModel = InferOutput<typeof ChatModelShape>;
/** An Agent that the person may talk to. */
export type OfferedAgent = InferOutput<typeof OfferedAgentShape>;
/** The site's response, from which the config is made. */
export type ClientConfig = InferOutput<typeof ClientConfigShape>;

/** The chat's start as a link or another screen asked for it. */
export interface ChatInit {
  initMessage?: string;
  initAgent?: string;
  initModel?: string;
}

/** What a chat app opens with: its person, and what the chat offers. */
export interface ChatConfig extends ClientConfig, ChatInit {
  /** Every level, also those that the send box does not offer: they name the level that a message ran on. */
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

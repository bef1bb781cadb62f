import type { InferOutput } from 'valibot';
import { readFeatures } from '../web/start-up/features';
import { readSiteUrl } from '../web/start-up/site-url';
import type { chatModelShape, chatOptionShape, clientConfigShape, offeredAgentShape } from './client-config';

export type ChatOption = InferOutput<typeof chatOptionShape>;
export type ChatModel = InferOutput<typeof chatModelShape>;
/** An Agent that the person may talk to. */
export type OfferedAgent = InferOutput<typeof offeredAgentShape>;
/** The site's response, from which `ChatConfig` is made. */
export type ClientConfig = InferOutput<typeof clientConfigShape> & {
  /** Whether this is the copy on the device, because the site could not be reached. */
  isFromDevice?: boolean;
};

/** The message, Agent or settings with which a link or another screen opens the chat. */
export interface ChatInit {
  initMessage?: string;
  initAgent?: string;
  initModel?: string;
}

/** The configuration of a chat app: the signed-in person, and what the chat offers. */
export interface ChatConfig extends ClientConfig, ChatInit {
  /** All levels, including those that the send box does not offer. They are needed to name the level of old replies. */
  allThinkingLevels: ChatOption[];
  unreadCount: number;
  messageToken?: string;
  powersyncUrl: string;
  /** The names of the active Feature Flags. */
  features: string[];
  /** The address at which people open the site in a browser. */
  siteUrl?: string;
  cloudEnvironments: boolean;
  workKinds: ChatOption[];
}

export function chatConfigOf(answer: ClientConfig, init: ChatInit, messageToken: string | null): ChatConfig {
  return {
    ...answer,
    allThinkingLevels: answer.allThinkingLevels ?? [],
    unreadCount: 0,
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

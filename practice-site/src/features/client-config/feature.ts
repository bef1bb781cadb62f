/*
 * Answers a signed-in client's request for its configuration, put together from the person's row,
 * the agents they can use and the fixed lists of models and levels.
 */
import { clientConfigEndpoint } from '@velmora/core/conversation/chat-config-loader';
import { defineFeature } from '../../kit/feature';
import { serve, type ReplyOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { avatarUrlOf, type PersonRow } from '../../shared/people';
import { MODELS, THINKING_LEVELS, WORK_KINDS } from '../ai-agent/agent-directory/models';

export default defineFeature({
  routes: [serve(clientConfigEndpoint, ({ person }, site) => clientConfigOf(person, site))],
});

/** What the site tells a signed-in client about its person and the chat. */
function clientConfigOf(person: PersonRow, site: Site): ReplyOf<typeof clientConfigEndpoint> {
  // All addresses derive from the site's own, so the client stays on the practice site whatever
  // port it runs on. A person without an avatar gets undefined, which leaves the field out of the
  // JSON.
  return {
    conversationTypes: [],
    geminiModels: MODELS,
    thinkingLevels: THINKING_LEVELS,
    allThinkingLevels: THINKING_LEVELS,
    agents: site.services.agentDirectory.agentsOf(person.id),
    currentUserId: person.id,
    currentUserName: person.name,
    currentUserEmail: person.email,
    currentUserAvatarUrl: avatarUrlOf(site, person) ?? undefined,
    apiBaseUrl: `${site.address}/api/message`,
    isLoggedIn: true,
    loginUrl: `${site.address}/login`,
    logoutUrl: `${site.address}/logout`,
    powersyncUrl: site.address,
    features: person.features,
    siteUrl: site.address,
    cloudEnvironments: true,
    workKinds: WORK_KINDS,
  };
}

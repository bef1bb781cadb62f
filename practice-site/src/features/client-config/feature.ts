import { getClientConfig } from '@velmora/core/conversation/chat-config-loader';
import { defineFeature } from '../../kit/feature';
import { serve, type ReplyOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { avatarUrlOf, type PersonRow } from '../../shared/people';

const LEVELS = [
  { value: 'low', label: '低', description: '回答得最快' },
  { value: 'medium', label: '中', description: '多想一會兒再回答' },
  { value: 'high', label: '高', description: '想得最仔細' },
];

const MODELS = [
  { value: 'practice-swift', label: '練習・快速', lab: 'practice', description: '日常的問題' },
  { value: 'practice-deep', label: '練習・深入', lab: 'practice', description: '需要多想的工作' },
];

export default defineFeature({
 routes: [serve(getClientConfig, ({ person }, site) => clientConfigOf(person, site))],
});

/** What the site tells a signed-in client about its person and the chat. */
function clientConfigOf(person: PersonRow, site: Site): ReplyOf<typeof getClientConfig> {
  return {
    conversationTypes: [],
    geminiModels: MODELS,
    thinkingLevels: LEVELS,
    allThinkingLevels: LEVELS,
    agents: [],
    currentUserId: person.id,
    currentUserName: person.name,
    currentUserEmail: person.email,
    currentUserAvatarUrl: avatarUrlOf(site, person) ?? undefined,
    currentUserIsSuperAdmin: person.isSuperAdmin,
    apiBaseUrl: `${site.address}/api/message`,
    isLoggedIn: true,
    loginUrl: `${site.address}/login`,
    logoutUrl: `${site.address}/logout`,
    powersyncUrl: site.address,
    features: person.features,
    siteUrl: site.address,
    cloudEnvironments: false,
    workKinds: [{ value: 'writing', label: '寫作' }],
  };
}

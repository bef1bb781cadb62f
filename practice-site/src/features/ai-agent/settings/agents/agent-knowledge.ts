/*
 * Describes the document pages that an agent uses or could use as knowledge. Both the picked pages
 * and the offer pass through `described`, which gives a page its state, and an offer keeps only
 * pages whose state is `counts`. Read access is judged for the agent itself, not for the person
 * who edits it.
 */
import type {
  KnowledgeChoices,
  KnowledgeOffer,
  KnowledgePage,
} from '@velmora/core/ai-agent/settings/knowledge/knowledge-pages';
import { AGENT_KIND } from '@velmora/core/permission/grantee-kinds';
import type { SiteRows } from '../../../../kit/feature';
import type { Site } from '../../../../kit/site';
import { pageRights } from '../../../document/page-rights';
import type { CustomAgentRow } from './agent-kind';

export const MOST_KNOWLEDGE_PAGES = 10;
const BUDGET = 4000;
const OFFER_CAP = 20;

export function knowledgeOf(site: Site, agent: CustomAgentRow): KnowledgeChoices {
  // Ids without a page drop out of the answer. Trashed and archived pages stay in it and show
  // their state.
  const pages = agent.fields.knowledge.flatMap((id) => site.tables.document_pages.get(id) ?? []);
  return {
    picked: pages.map((page) => described(site, agent, page)),
    budget: BUDGET,
    most_pages: MOST_KNOWLEDGE_PAGES,
  };
}

/**
 * Newest first, with undated pages last. An empty search matches every title.
 */
export function knowledgeOfferOf(site: Site, agent: CustomAgentRow, search: string): KnowledgeOffer {
  const pages = site.tables.document_pages
    .all()
    .toSorted((one, other) => (other.updated_at ?? '').localeCompare(one.updated_at ?? ''))
    .map((page) => described(site, agent, page))
    .filter(({ state, title }) => state === 'counts' && title.toLowerCase().includes(search.toLowerCase()));
  // With 21 matches, 20 are returned and `capped` is true; with exactly 20 it is false.
  return { pages: pages.slice(0, OFFER_CAP), capped: pages.length > OFFER_CAP, cap: OFFER_CAP };
}

export const mayReadPage = (site: Site, agent: CustomAgentRow, pageId: string): boolean =>
  pageRights.may(site, { kind: AGENT_KIND, id: agent.id }, pageId, 'view');

function described(site: Site, agent: CustomAgentRow, page: SiteRows['document_pages']): KnowledgePage {
  const project = site.tables.projects.get(page.project_id ?? '');
  const title = page.title ?? '';
  const liveState = mayReadPage(site, agent, page.id) ? 'counts' : 'not_granted';
  return {
    id: page.id,
    title,
    place: project ? { name: project.name } : null,
    // Made up from the title: the practice site has no model whose tokens it could count.
    estimated_tokens: title ? title.length * 230 : null,
    state: page.deleted_at ? 'trashed' : page.archived_at ? 'archived' : liveState,
  };
}

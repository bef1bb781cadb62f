/*
 * Lists the websites that the agent may open for a person without asking, and lets the person take
 * one back. The list describes its own columns and actions, and each row carries the confirmed
 * call that leads to the DELETE route below.
 */
import { SITE_ALLOWANCE_LIST_ADDRESS as LIST } from '@velmora/core/settings/site-allowance-list-address';
import { found } from '../../kit/refusal';
import { route } from '../../kit/serve';
import { confirmedCall, serveList } from '../../shared/serve-list';

/**
 * Shared by the list's plan and by each row's call, so the two cannot differ.
 */
const REMOVE_ACTION = { key: 'remove', label: '移除', tone: 'danger', icon: 'trash' } as const;

export const siteAllowanceRoutes = [
  serveList(LIST, {
    plan: {
      columns: [
        { key: 'site', label: '網站', type: 'text', sortable: true },
        { key: 'created_at', label: '允許時間', type: 'datetime', sortable: true },
      ],
      search: { placeholder: '搜尋網站' },
      empty_text: '沒有一律允許的網站。',
      row_actions: [REMOVE_ACTION],
      title_key: 'site',
      default_order: '-created_at',
    },
    rows: (person, { tables, address }) =>
      tables.siteAllowances.where({ personId: person.id }).map(({ id, site, createdAt }) => ({
        id,
        site,
        created_at: createdAt,
        _calls: [
          confirmedCall(
            REMOVE_ACTION,
            `${address}${LIST}/${id}`,
            `要移除「${site}」嗎？`,
            '之後 Agent 開啟這個網站前，會先問你。',
          ),
        ],
      })),
  }),

  route('DELETE', `${LIST}/:id`, ({ person, params }, { tables }) => {
    // Looking up by id and person means that an id from another person's list removes nothing.
    const allowance = tables.siteAllowances.find({ id: params.id, personId: person.id });
    tables.siteAllowances.remove(found(allowance, '找不到這個網站。').id);
  }),
];

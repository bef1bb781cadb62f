/*
 * Serves two lists of what can act for a person, signed-in programs and personal tokens, together
 * with the routes that revoke them and the endpoint that makes a token. Each row carries a
 * confirmed call whose address is the list's address plus the row's id, which is where the
 * matching DELETE route listens, so the two must change together. Lists and routes look rows up by
 * the person who asks. Times are kept as milliseconds and leave as ISO texts.
 */
import { ACCESS_SCOPES } from '@velmora/core/settings/api-access/personal-token';
import {
  CLIENT_SIGN_IN_LIST_ADDRESS,
  makePersonalTokenEndpoint,
  PERSONAL_TOKEN_LIST_ADDRESS,
} from '@velmora/core/settings/api-access/api-access-requests';
import { defineFeature } from '../../kit/feature';
import { found, invalid } from '../../kit/refusal';
import { route, serve } from '../../kit/serve';
import { bearerOf } from '../../server/guards';
import { confirmedCall, serveList } from '../../shared/serve-list';

const DAY = 24 * 60 * 60 * 1000;
/**
 * Milliseconds from the making of a token to its end. The keys are the values that `body.lifetime`
 * may have, and null stands for no end.
 */
const LIFETIMES = { '30-days': 30 * DAY, '90-days': 90 * DAY, '1-year': 365 * DAY, never: null };

/**
 * Names shown for the known client ids. A client that is absent here is listed under its bare id.
 */
const CLIENTS: Record<string, string> = {
  'velmora-desktop': 'Velmora 桌面程式',
  'velmora-phone': 'Velmora 手機程式',
  'stock-count': '盤點小幫手',
};

const REVOKE = { key: 'revoke', label: '撤銷', tone: 'danger', icon: 'trash' } as const;

/**
 * A missing time becomes null, and so does 0, so an unused token shows no date instead of one in
 * 1970.
 */
const timeOf = (time: number | null | undefined) => (time ? new Date(time).toISOString() : null);

/**
 * The words follow the order of `ACCESS_SCOPES`, not the order in which the scopes were stored. A
 * stored scope that is not in that list is left out.
 */
const scopeWords = (scopes: string[]) =>
  ACCESS_SCOPES.filter(({ value }) => scopes.includes(value))
    .map(({ label }) => label)
    .join('、');

const TIMES = [
  { key: 'created_at', label: '建立時間', type: 'datetime', sortable: true },
  { key: 'used_at', label: '上次使用', type: 'datetime', sortable: true },
];

export default defineFeature({
  routes: [
    serveList(CLIENT_SIGN_IN_LIST_ADDRESS, {
      plan: {
        columns: [{ key: 'name', label: '應用程式' }, { key: 'scopes', label: '權限' }, ...TIMES],
        empty_text: '沒有已連結的應用程式。',
        row_actions: [REVOKE],
        title_key: 'name',
        default_order: '-used_at',
      },
      rows({ id: personId }, site, { headers }) {
        // The sign-in behind the request's own token. If there is none, `isOwn` is false in every
        // row and no program is marked as the current one.
        const asking = site.tokens.signInOf(bearerOf(headers));
        return site.tables.signIns.where({ personId }).map(({ id, clientId, ...signIn }) => {
          const name = CLIENTS[clientId] ?? clientId;
          const isOwn = id === asking?.id;
          return {
            id,
            name: isOwn ? `${name}（你現在用的這個）` : name,
            scopes: scopeWords(signIn.scopes),
            created_at: timeOf(signIn.createdAt),
            used_at: timeOf(signIn.usedAt),
            _calls: [
              confirmedCall(
                REVOKE,
                `${site.address}${CLIENT_SIGN_IN_LIST_ADDRESS}/${id}`,
                `要撤銷「${name}」嗎？`,
                isOwn
                  ? '這是你現在用的程式。撤銷之後，你要重新登入。'
                  : '它會被登出，之後要重新登入才能使用。',
              ),
            ],
          };
        });
      },
    }),

    route('DELETE', `${CLIENT_SIGN_IN_LIST_ADDRESS}/:id`, ({ person, params }, { tables, tokens }) => {
      // Searching by id and person together makes somebody else's sign-in look the same as one
      // that doesn't exist.
      const signIn = tables.signIns.find({ id: params.id, personId: person.id });
      tokens.revoke(found(signIn, '找不到這個應用程式。').id);
    }),

    serveList(PERSONAL_TOKEN_LIST_ADDRESS, {
      plan: {
        columns: [
          { key: 'name', label: '名稱', sortable: true },
          { key: 'scopes', label: '權限' },
          ...TIMES,
          { key: 'ends_at', label: '到期', type: 'datetime', sortable: true },
        ],
        empty_text: '還沒有個人權杖。',
        row_actions: [REVOKE],
        title_key: 'name',
        default_order: '-created_at',
      },
      // Expired tokens are filtered out of the list but stay in the table. A token whose end is
      // exactly now already counts as expired.
      rows: ({ id: personId }, site) =>
        site.tables.personalTokens
          .where({ personId })
          .filter(({ endsAt }) => endsAt === null || endsAt > site.now())
          .map(({ id, name, ...token }) => ({
            id,
            name,
            scopes: scopeWords(token.scopes),
            created_at: timeOf(token.createdAt),
            used_at: timeOf(token.usedAt),
            ends_at: timeOf(token.endsAt),
            _calls: [
              confirmedCall(
                REVOKE,
                `${site.address}${PERSONAL_TOKEN_LIST_ADDRESS}/${id}`,
                `要撤銷「${name}」嗎？`,
                '用這個權杖的程式會馬上失去權限，而且不能復原。',
              ),
            ],
          })),
    }),

    serve(makePersonalTokenEndpoint, ({ person, body }, site) => {
      // Both name checks use the trimmed name, so a name of spaces alone is refused, and 255
      // characters pass where 256 do not.
      const name = body.name.trim();
      if (!name) return invalid({ name: ['請填名稱。'] });
      if (name.length > 255) return invalid({ name: ['名稱最多 255 個字。'] });
      if (body.scopes.length === 0) return invalid({ scopes: ['至少要選一項權限。'] });
      const lifetime = LIFETIMES[body.lifetime];
      // For '90-days', `endsAt` is now plus 7,776,000,000 ms. For 'never' it stays null, which the
      // list's filter reads as still valid.
      const given = {
        personId: person.id,
        name,
        scopes: body.scopes,
        endsAt: lifetime === null ? null : site.now() + lifetime,
      };
      // The token's text is handed over here; the rows of the list don't contain it.
      return { token: site.tokens.makePersonalToken(given) };
    }),

    route('DELETE', `${PERSONAL_TOKEN_LIST_ADDRESS}/:id`, ({ person, params }, { tables }) => {
      const token = tables.personalTokens.find({ id: params.id, personId: person.id });
      tables.personalTokens.remove(found(token, '找不到這個權杖。').id);
    }),
  ],

  seeds: {
    apiAccess: {
      plant({ tables, tokens, now }) {
        const personId = 'lin';
        // `days` is the age of the sign-in. Each one was last used a day ago, whatever its age.
        const signIn = (clientId: string, scopes: string[], days: number) =>
          tables.signIns.add({
            personId,
            clientId,
            scopes,
            createdAt: now() - days * DAY,
            usedAt: now() - DAY,
          });
        signIn('velmora-phone', ['push', 'workspace'], 40);
        signIn('stock-count', ['assets'], 12);
        tokens.makePersonalToken({ personId, name: '每週報表腳本', scopes: ['workspace'], endsAt: null });
      },
    },
  },
});

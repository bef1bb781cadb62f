/*
 * Plays the sign-in server for a desktop client, as an OAuth authorization code flow with PKCE.
 * The GET shows a page with a button for each person, the POST turns the choice into a code and
 * redirects back, and the token route trades the code and its verifier for tokens or renews them.
 * The client's parameters travel from GET to POST as hidden fields, and both run complaintAbout on
 * them. Codes and tokens live in site.tokens.
 */
import { randomBytes } from 'node:crypto';
import { refusal, type Route } from '../route';
import type { PersonRow } from '../../../shared/people';
import { escapeHtml, sitePage } from './site-page';

const CLIENT_ID = 'velmora-desktop';
/**
 * Anchored at both ends: the port may be any number, but another host, such as localhost, or a
 * longer path does not fit.
 */
const LOOPBACK_RETURN = /^http:\/\/127\.0\.0\.1:\d+\/oauthredirect$/;

/** Every form of the sign-in page carries it, so that no other page of the browser can sign somebody in. */
const formKey = randomBytes(24).toString('base64url');

export const signInRoutes: Route[] = [
  {
    method: 'GET',
    path: '/oauth/authorize',
    open: true,
    answer({ query }, site) {
      const complaint = complaintAbout(query);
      // Shown as a page and not sent back as a redirect, because redirect_uri may be the very
      // thing that failed.
      if (complaint) return { status: 400, text: sitePage('無法登入', `<p>${complaint}</p>`) };
      // Names and values come from the address, so they are escaped before they enter the markup.
      const hidden = [...query, ['form_key', formKey]]
        .map(
          ([name, value]) =>
            `<input type="hidden" name="${escapeHtml(name!)}" value="${escapeHtml(value!)}">`,
        )
        .join('');
      return {
        text: sitePage(
          '登入 Velmora',
          `<p>這是練習用的網站。要以誰的身分登入？</p>
           <form method="post" action="/oauth/authorize">${hidden}
             ${site.tables.people.all().map(personButton).join('')}
             <button class="quiet" name="person" value="" data-test="refuse">不要登入</button>
           </form>`,
        ),
      };
    },
  },
  {
    method: 'POST',
    path: '/oauth/authorize',
    open: true,
    answer({ body }, site) {
      const query = new URLSearchParams(body as Record<string, string>);
      // The fields come back from the browser and may differ from what the GET checked, so they
      // are checked again before redirect_uri is used.
      if (complaintAbout(query) || query.get('form_key') !== formKey) return refusal(400, 'Bad Request');
      const personId = query.get('person') ?? '';
      // A person id without a row gives access_denied and no code. The scope is split at spaces
      // and empty parts are dropped, so 'a  b' becomes 'a' and 'b'.
      const back = new URLSearchParams(
        site.tables.people.get(personId)
          ? {
              code: site.tokens.newCode({
                personId,
                clientId: CLIENT_ID,
                scopes: (query.get('scope') ?? '').split(' ').filter(Boolean),
                redirectUri: query.get('redirect_uri')!,
                challenge: query.get('code_challenge')!,
              }),
            }
          : { error: 'access_denied' },
      );
      // Sent back with a code and with a refusal alike, so that the client can match the answer to
      // its request.
      back.set('state', query.get('state') ?? '');
      // A plain ? is enough here, since LOOPBACK_RETURN allows no query in redirect_uri.
      return { status: 302, headers: { location: `${query.get('redirect_uri')}?${back}` } };
    },
  },
  {
    method: 'POST',
    path: '/oauth/token',
    open: true,
    answer({ body }, site) {
      const text = (name: string) => (typeof body[name] === 'string' ? (body[name] as string) : '');
      // Every grant_type other than authorization_code is taken as a renewal.
      const tokens =
        body.grant_type === 'authorization_code'
          ? site.tokens.tradeCode({
              code: text('code'),
              clientId: text('client_id'),
              redirectUri: text('redirect_uri'),
              verifier: text('code_verifier'),
            })
          : site.tokens.renew({ refreshToken: text('refresh_token'), clientId: text('client_id') });
      return tokens ? { body: tokens } : { status: 400, body: { error: 'invalid_grant' } };
    },
  },
  {
    method: 'DELETE',
    path: '/api/message/token',
    answer({ headers }, site) {
      site.tokens.revoke(headers.authorization!.replace(/^Bearer /, ''));
      return { status: 204 };
    },
  },
];

/**
 * Returns the first complaint, or null when the sign-in may go on. An empty challenge counts as a
 * missing one.
 */
function complaintAbout(query: URLSearchParams): string | null {
  if (query.get('client_id') !== CLIENT_ID) return '不認得這個程式。';
  if (!LOOPBACK_RETURN.test(query.get('redirect_uri') ?? '')) return '返回的位址不對。';
  if (query.get('response_type') !== 'code') return '不認得這種登入。';
  if (query.get('code_challenge_method') !== 'S256' || !query.get('code_challenge')) return '缺少驗證碼。';
  return null;
}

const personButton = (person: PersonRow) =>
  `<button name="person" value="${escapeHtml(person.id)}" data-test="person-${escapeHtml(person.id)}">${escapeHtml(person.name)}</button>`;

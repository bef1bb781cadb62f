/*
 * Plays the browser half of an OAuth sign-in with a choice of people in place of passwords. The
 * GET route checks the query and repeats it as hidden fields; the POST route checks those fields
 * again, since they come back from the browser, and redirects to the program with a code or an
 * error. The code is tied to the client, return address and challenge, which are needed again when
 * it is traded for tokens.
 */
import { randomBytes } from 'node:crypto';
import { refusal } from '../../kit/refusal';
import { openRoute } from '../../kit/serve';
import type { PersonRow } from '../../shared/people';
import { escapeHtml, sitePage } from '../../shared/site-page';

const CLIENT_ID = 'velmora-desktop';
/**
 * Any port is accepted, because a desktop program listens on whichever is free. The path must
 * match exactly and carries no query, so the answer can be appended after a `?`.
 */
const LOOPBACK_RETURN = /^http:\/\/127\.0\.0\.1:\d+\/oauthredirect$/;

/** A secret in every form of the sign-in page. Without it, another page in the browser could sign somebody in. */
const formKey = randomBytes(24).toString('base64url');

/** The page on which a person picks whom to sign in as, and the form that it sends. */
export const authorizePageRoutes = [
  openRoute('GET', '/oauth/authorize', ({ url: { searchParams: query } }, site) => {
    const complaint = complaintAbout(query);
    if (complaint) return sitePage('無法登入', `<p>${complaint}</p>`, 400);
    const hidden = [...query, ['form_key', formKey]]
      .map(
        ([name, value]) => `<input type="hidden" name="${escapeHtml(name!)}" value="${escapeHtml(value!)}">`,
      )
      .join('');
    return sitePage(
      '登入 Velmora',
      `<p>這是練習用的網站。要以誰的身分登入？</p>
           <form method="post" action="/oauth/authorize">${hidden}
             ${site.tables.people.all().map(personButton).join('')}
             <button class="quiet" name="person" value="" data-test="refuse">不要登入</button>
           </form>`,
    );
  }),

  openRoute('POST', '/oauth/authorize', ({ body }, site) => {
    const query = new URLSearchParams(body as Record<string, string>);
    if (complaintAbout(query) || query.get('form_key') !== formKey) return refusal(400, 'Bad Request');
    const personId = query.get('person') ?? '';
    // An id without a row in `people` ends as `access_denied`. The scope is split at spaces and
    // empty parts are dropped, so `a  b` gives `a` and `b`.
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
    // The state goes back with a code and with an error alike, so the program can match the answer
    // to its request.
    back.set('state', query.get('state') ?? '');
    return new Response(null, { status: 302, headers: { location: `${query.get('redirect_uri')}?${back}` } });
  }),
];

function complaintAbout(query: URLSearchParams): string | null {
  if (query.get('client_id') !== CLIENT_ID) return '不認得這個程式。';
  if (!LOOPBACK_RETURN.test(query.get('redirect_uri') ?? '')) return '返回的位址不對。';
  if (query.get('response_type') !== 'code') return '不認得這種登入。';
  if (query.get('code_challenge_method') !== 'S256' || !query.get('code_challenge')) return '缺少驗證碼。';
  return null;
}

const personButton = (person: PersonRow) =>
  `<button name="person" value="${escapeHtml(person.id)}" data-test="person-${escapeHtml(person.id)}">${escapeHtml(person.name)}</button>`;

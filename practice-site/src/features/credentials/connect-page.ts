/*
 * Plays the sign-in at another service and records the result as a credential. GET shows a form,
 * either for one existing account or for choosing a person, a place and a service. POST checks the
 * form key, then reconnects that account or connects one, and names it on the closing page. No
 * service is contacted: the logins come from a fixed list and the token is random.
 */
import { randomBytes } from 'node:crypto';
import { found, refusal } from '../../kit/refusal';
import { openRoute } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { placeOf, projectChoicesOf, requirePlace } from '../../shared/permission/places';
import { escapeHtml, sitePage } from '../../shared/site-page';
import { credentialRights, FACEBOOK_PAGE } from './credential-kind';

const PAGE = '/settings/credentials';

/** A secret in every form of this page. Without it, another page in the browser could connect an account. */
const formKey = randomBytes(24).toString('base64url');

const SERVICES: Record<string, { label: string; logins: string[] }> = {
  github: { label: 'GitHub 帳號', logins: ['harbour-dev', 'night-market', 'paper-boat'] },
  google: { label: 'Google 帳號', logins: ['books@gmail.example', 'shop@gmail.example'] },
  [FACEBOOK_PAGE]: { label: 'Facebook 粉專', logins: ['港邊書店', '港邊讀書會', '夜間市集'] },
};

/**
 * Returns the address of the page that connects an account. The values of `picked` are already selected on the page.
 */
export const connectAddress = (picked: { service?: string; place?: string; reconnect?: string }): string => {
  // Leave out a key that has no value, since `URLSearchParams` would write undefined as a word.
  const query = new URLSearchParams(picked).toString();
  return query === '' ? PAGE : `${PAGE}?${query}`;
};

/** The page in the person's browser that plays the sign-in at another service. It calls no other host. */
export const connectPageRoutes = [
  openRoute('GET', PAGE, ({ url: { searchParams: query } }, site) => {
    // An absent parameter is null. Without `service` all buttons are shown, and an unknown
    // `reconnect` id leads to the ordinary form.
    const asked = { service: query.get('service'), place: query.get('place'), id: query.get('reconnect') };
    const account = asked.id === null ? undefined : site.tables.credentials.get(asked.id);
    if (account)
      return sitePage(
        '重新連結',
        form(`${hidden('reconnect', account.id)}<button>重新連結「${escapeHtml(account.name)}」</button>`),
      );

    const { people } = site.tables;
    // The person is chosen on this same form, so it offers the places of everyone, each once.
    // Whether person and place fit together is left to `requirePlace` after sending.
    const places = [...new Set(people.all().flatMap(({ id }) => projectChoicesOf(site, id)))];
    return sitePage(
      '憑證',
      `<p>這是練習用的網站，不會真的連到別的服務。</p>` +
        form(
          select(
            'person',
            '以誰的身分',
            people.all().map(({ id, name }) => [id, name]),
            null,
          ) +
            select(
              'place',
              '連結到',
              places.map((id) => placeOf(site, id)).map(({ value, label }) => [value, label]),
              asked.place,
            ) +
            Object.entries(SERVICES)
              .filter(([service]) => (asked.service ?? service) === service)
              .map(([value, { label }]) => `<button name="service" value="${value}">連結 ${label}</button>`)
              .join(''),
        ),
    );
  }),

  openRoute('POST', PAGE, ({ body }, site) => {
    // A field that is absent or not text counts as empty, so an empty `reconnect` means a new
    // connection.
    const text = (key: string) => (typeof body[key] === 'string' ? body[key] : '');
    if (text('form_key') !== formKey) return refusal(400, 'Bad Request');
    const name = text('reconnect')
      ? reconnect(site, text('reconnect'))
      : connect(site, { personId: text('person'), service: text('service'), place: text('place') });
    return sitePage('已連結', `<p>「${escapeHtml(name)}」已經連結，可以回到 Velmora 了。</p>`);
  }),
];

function reconnect({ tables, time }: Site, id: string): string {
  return found(tables.credentials.patch(id, { status: 'connected', updatedAt: time() })).name;
}

/** Connects an account or page, and returns its name. One that was connected before is only switched on again. */
function connect(
  site: Site,
  { personId, service, place }: { personId: string; service: string; place: string },
): string {
  const { tables } = site;
  const { logins } = found(SERVICES[service]);
  const person = found(tables.people.get(personId));
  const own = tables.credentials.where({ type: service, ownerId: person.id });
  // Takes the first login this person has not connected yet. For GitHub, someone who has
  // `harbour-dev` gets `night-market` next. Once all three are taken it returns to `harbour-dev`,
  // which is then found in `known` and reconnected.
  const login = logins.find((each) => !own.some((row) => row.login === each)) ?? logins[0]!;
  const known = own.find((row) => row.login === login);
  if (known) return reconnect(site, known.id);

  // The place matters only for a new credential; the reconnect above returns before it is looked
  // at.
  const projectId = requirePlace(site, person.id, place);
  // `belonging` comes from the rights code and is spread first, so the fields written here win
  // over any of the same name.
  return credentialRights.create(site, person.id, { place: projectId ?? undefined }, (belonging) =>
    tables.credentials.add({
      ...belonging,
      name: login,
      login,
      type: service,
      data: { token: randomBytes(16).toString('hex') },
      status: 'connected',
      updatedAt: site.time(),
    }),
  ).name;
}

/**
 * Every form of the page has to be built here, because POST refuses one without the key.
 */
const form = (fields: string) =>
  `<form method="post" action="${PAGE}">${hidden('form_key', formKey)}${fields}</form>`;

/**
 * Only the value is escaped, so `name` must be a fixed word from the code.
 */
const hidden = (name: string, value: string) =>
  `<input type="hidden" name="${name}" value="${escapeHtml(value)}">`;

/**
 * If `picked` is null or not among the options, none is marked and the browser shows the first.
 */
const select = (name: string, label: string, options: [string, string][], picked: string | null) =>
  `<label>${label} <select name="${name}">${options
    .map(
      ([value, words]) =>
        `<option value="${escapeHtml(value)}"${value === picked ? ' selected' : ''}>${escapeHtml(words)}</option>`,
    )
    .join('')}</select></label>`;

import { nullIfRefused } from '../chrome/cdp-connection';
import type { ChromeTabSession } from './chrome-tab-session';
import type { HeldSecrets } from './held-secrets';
import type { PageDriver } from './page-driver';
import { isolatedWorld, objectOf } from './page-elements';

const WORLD = 'velmora-secrets';
const TELL = 'tellSecrets';
/** With more secrets than this, texts are masked whole, because searching them could take minutes. */
export const MOST_SECRETS = 100;

/**
 * Runs in every document before its own scripts, in a world that they cannot see. It remembers the password and payment
 * card fields and what they held last, because the person may have the page show their password: some pages then change
 * the field, and others put another one in its place. An id or a name alone does not identify a field, because
 * web components repeat theirs. In `autocomplete`, other words may stand before the card's, as in "billing cc-number".
 */
const REMEMBER_SECRETS = {
  worldName: WORLD,
  runImmediately: true,
  source: `(() => {
  // \`hasOwn\` ignores an element with the id "secrets", which \`globalThis\` would also return.
  if (Object.hasOwn(globalThis, 'secrets')) return;
  // The secret fields, each with the document or the shadow tree that contained it.
  const fields = new Map();
  const values = new Map();
  const replacesSecretField = (field) => [...fields].some(([other, root]) =>
    !other.isConnected && root === field.getRootNode() &&
    ((other.id && other.id === field.id) || (other.name && other.name === field.name)));
  // Many pages mask a plain text field, so that the browser does not offer to store the password.
  const isMasked = (field) => 'selectionStart' in field &&
    /disc|circle|square/.test(getComputedStyle(field).webkitTextSecurity);
  const look = (field) => {
    const words = field.getAttribute?.('autocomplete') ?? '';
    const value = typeof field.value === 'string' ? field.value : '';
    if (field.type === 'password' || isMasked(field) || /(^|\\s)cc-/i.test(words) || replacesSecretField(field))
      fields.set(field, field.getRootNode());
    const isShown = value.length >= 4 && [...values].some(([other, held]) => fields.has(other) && held === value);
    const takesNoText = fields.has(field) || isShown;
    const isSecret = takesNoText || /(^|\\s)(current-password|one-time-code)(\\s|$)/i.test(words);
    // The name and the expiry date on a card are hidden only in their fields, because the same texts may appear
    // anywhere. So are the texts of ordinary fields that many pages call "new-password", so that Chrome fills in nothing.
    if (isSecret && value && !/cc-(\\S*name|type|exp)/i.test(words)) values.set(field, value);
    // Many lists to choose from have such a field for a search. An empty one must not look as if it were filled in.
    const mayBeSecret = value !== '' && /(^|\\s)new-password(\\s|$)/i.test(words);
    return { takesNoText, hidesValue: isSecret || mayBeSecret };
  };
  const lookAtTyped = (event) => look(event.composedPath()[0]);
  const lookAtAll = () =>
    // All words of \`autocomplete\` for cards, codes and passwords have a hyphen.
    document.querySelectorAll('[type=password], [autocomplete*="-"]').forEach(look);
  const held = () => {
    // Some forms have four fields for the number of a card.
    const card = Array.from(document.querySelectorAll('[autocomplete~="cc-number" i]'), ({ value }) => value).join('');
    const all = [...values.values(), card].filter((value) => value && value.length < 1000);
    return { host: location.host, values: all.slice(0, ${MOST_SECRETS + 1}) };
  };
  const tell = ({ isTrusted, key = 'Enter' }) => {
    if (!isTrusted || key !== 'Enter') return;
    lookAtAll();
    const now = held();
    if (now.values.length > 0) globalThis.${TELL}?.(JSON.stringify(now));
  };
  addEventListener('input', lookAtTyped, true);
  // The "change" event of a field does not leave its shadow tree, but the click or key that sends the form does. A
  // listener for the end of the page would make Chrome wait for a page that hangs before it loads another one.
  for (const type of ['change', 'pointerdown', 'click', 'keydown']) addEventListener(type, tell, true);
  globalThis.secrets = { look, lookAtAll, held };
})()`,
};

interface SecretsOfDocument {
  host: string;
  values: string[];
}

/**
 * Makes every document of a tab remember its secret fields from the start, and report their values when the person has
 * changed or sent them: the next page may repeat them before the agent has read this one.
 */
export function followSecrets(
  session: Pick<ChromeTabSession, 'inSession' | 'onOwn' | 'onDetach'>,
  held: HeldSecrets,
) {
  // Without the `Runtime` domain, Chrome adds the function only to documents that already exist, so this is repeated
  // for each new one.
  const giveTell = () => {
    void session.inSession('Runtime.removeBinding', { name: TELL });
    void session.inSession('Runtime.addBinding', { name: TELL, executionContextName: WORLD });
  };
  const begin = () => {
    void session.inSession('Page.addScriptToEvaluateOnNewDocument', REMEMBER_SECRETS);
    giveTell();
  };
  begin();
  session.onDetach(begin);
  session.onOwn('Page.frameNavigated', giveTell);
  session.onOwn<{ payload: string }>('Runtime.bindingCalled', ({ payload }) => {
    const { host, values } = JSON.parse(payload) as SecretsOfDocument;
    held.add(values, host);
  });
}

/** What the agent may not do with a field. */
export interface Secrecy {
  /** The agent types nothing into a password or payment card field. */
  readonly takesNoText: boolean;
  /** The agent cannot read the value either. It may type into a text box for a one-time code, but not read it. */
  readonly hidesValue: boolean;
  /** Whether the element is or contains a field whose value is hidden. */
  readonly holdsSecret: boolean;
}

/**
 * Looks at the document's secret fields first, because the page may have filled them and repeat their values in its text.
 * Also looks at the fields inside each element, because the label of another element may contain a secret field.
 */
const LOOK = `function (...elements) {
  secrets.lookAtAll();
  const fields = elements.map((element) => {
    if (!element) return null;
    const inside = Array.from(element.querySelectorAll?.('*') ?? [], secrets.look);
    const own = secrets.look(element);
    return { ...own, holdsSecret: [own, ...inside].some(({ hidesValue }) => hidesValue) };
  });
  return { fields, ...secrets.held() };
}`;

export interface FrameSecrets {
  /** One entry for each given element, in the same order. */
  readonly fields: readonly Secrecy[];
  /** The values that the secret fields of the frame's document have had. */
  readonly values: readonly string[];
  /** The same for all documents of the website in these tabs. The next page may repeat what a form has sent. */
  readonly websiteValues: readonly string[];
}

const ALL_SECRET: Secrecy = { takesNoText: true, hidesValue: true, holdsSecret: true };

/** An element that Chrome cannot find counts as secret. */
export async function secretsOf(
  driver: PageDriver,
  frameId: string | undefined,
  backendNodeIds: readonly number[] = [],
): Promise<FrameSecrets> {
  const world = await isolatedWorld(driver, frameId ?? driver.mainFrameId, WORLD);
  const objects = await Promise.all(
    backendNodeIds.map((id) => objectOf(driver, world, id).catch(nullIfRefused)),
  );
  const { result } = await driver.send<{
    result: { value?: SecretsOfDocument & { fields: (Secrecy | null)[] } };
  }>('Runtime.callFunctionOn', {
    executionContextId: world,
    functionDeclaration: LOOK,
    arguments: objects.map((objectId) => (objectId === null ? { value: null } : { objectId })),
    returnByValue: true,
  });
  const { host = '', fields = objects.map(() => null), values = [] } = result.value ?? {};
  driver.heldSecrets.add(values, host);
  return {
    fields: fields.map((field) => field ?? ALL_SECRET),
    values,
    websiteValues: driver.heldSecrets.of(host),
  };
}

export async function secrecyOf(
  driver: PageDriver,
  frameId: string | undefined,
  backendNodeId: number,
): Promise<Secrecy> {
  return (await secretsOf(driver, frameId, [backendNodeId])).fields[0]!;
}

import {
  readUpdateRequiredAnswer,
  updateRequiredResponse,
  type UpdateRequiredAnswer,
} from '@velmora/core/http/update-required';
import { isPhoneVerifyRequired } from '@velmora/core/verification/phone-verify-required';
import { clientHeaders, downloadPageOf, type ClientName } from './client-name';

export interface ClientFetchParts extends ClientName {
  fetch: typeof fetch;
  siteAddress: string;
  /** Told once: the site serves this build no more. */
  onUpdateRequired(answer: UpdateRequiredAnswer): void;
  /** Told once: the site refused a request since the person's phone is not verified. */
  onPhoneVerifyRequired?(): void;
}

/**
 * The page's one way to the site. It names the program in every request. The first 426 is final: from then on
 * every request to the site gets that same answer here, and the site hears nothing more of this page.
 */
export function createClientFetch(parts: ClientFetchParts): typeof fetch {
  const { fetch: send, siteAddress, onUpdateRequired, onPhoneVerifyRequired } = parts;
  const siteOrigin = new URL(siteAddress).origin;
  let turnedAway: UpdateRequiredAnswer | null = null;
  let phoneTold = false;

  async function hearRefusal(response: Response): Promise<void> {
    const isOutdated = response.status === 426 && !turnedAway;
    const mayLackPhone = response.status === 403 && !phoneTold && onPhoneVerifyRequired !== undefined;
    if (!isOutdated && !mayLackPhone) return;

    // A copy, since the caller reads the body too.
    const body = await response
      .clone()
      .text()
      .catch(() => '');
    // Asked again: another refusal may have been read meanwhile.
    if (isOutdated && !turnedAway) {
      turnedAway = readUpdateRequiredAnswer(body, downloadPageOf(siteAddress));
      onUpdateRequired(turnedAway);
    }
    if (mayLackPhone && !phoneTold && isPhoneVerifyRequired(response.status, body)) {
      phoneTold = true;
      onPhoneVerifyRequired();
    }
  }

  return async (input, init) => {
    if (URL.parse(input instanceof Request ? input.url : input)?.origin !== siteOrigin) {
      return send(input, init);
    }
    if (turnedAway) return updateRequiredResponse(turnedAway);

    const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : undefined));
    for (const [name, value] of Object.entries(clientHeaders(parts))) headers.set(name, value);
    const response = await send(input, { ...init, headers });
    await hearRefusal(response);
    return response;
  };
}

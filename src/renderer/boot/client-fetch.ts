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
  /** Called once when the site no longer supports this build. */
  onUpdateRequired(answer: UpdateRequiredAnswer): void;
  /** Called once when the site has refused a request because the person's phone is not verified. */
  onPhoneVerifyRequired?(): void;
}

/**
 * Creates the page's `fetch`. Every request to the site contains the program's name and build. The site's first 426
 * is final: from then on, each request to the site gets the same response without being sent.
 */
export function createClientFetch(parts: ClientFetchParts): typeof fetch {
  const { fetch: send, siteAddress, onUpdateRequired, onPhoneVerifyRequired } = parts;
  const siteOrigin = new URL(siteAddress).origin;
  let buildRefusal: UpdateRequiredAnswer | null = null;
  let hasReportedPhone = false;

  async function handleRefusal(response: Response): Promise<void> {
    const isOutdated = response.status === 426 && !buildRefusal;
    const mayLackPhone = response.status === 403 && !hasReportedPhone && onPhoneVerifyRequired !== undefined;
    if (!isOutdated && !mayLackPhone) return;

    // Reads a copy, because the caller reads the body too.
    const body = await response
      .clone()
      .text()
      .catch(() => '');
    // Checked again, because another refusal may have been read meanwhile.
    if (isOutdated && !buildRefusal) {
      buildRefusal = readUpdateRequiredAnswer(body, downloadPageOf(siteAddress));
      onUpdateRequired(buildRefusal);
    }
    if (mayLackPhone && !hasReportedPhone && isPhoneVerifyRequired(response.status, body)) {
      hasReportedPhone = true;
      onPhoneVerifyRequired();
    }
  }

  return async (input, init) => {
    if (URL.parse(input instanceof Request ? input.url : input)?.origin !== siteOrigin) {
      return send(input, init);
    }
    if (buildRefusal) return updateRequiredResponse(buildRefusal);

    const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : undefined));
    for (const [name, value] of Object.entries(clientHeaders(parts))) headers.set(name, value);
    const response = await send(input, { ...init, headers });
    await handleRefusal(response);
    return response;
  };
}

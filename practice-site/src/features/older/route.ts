import type { IncomingHttpHeaders } from 'node:http';
import type { Site } from '../../kit/site';
import type { PersonRow } from '../../shared/people';

/** One address of the site. `:name` in the path stands for one part of it. */
export interface Route {
  method: 'GET' | 'POST' | 'PATCH' | 'PUT' | 'DELETE';
  path: string;
  /** Answers without a sign-in. Every other route is refused with 401 before it is asked. */
  open?: boolean;
  answer(request: SiteRequest, site: Site): SiteAnswer | Promise<SiteAnswer>;
}

export interface SiteRequest {
  method: string;
  path: string;
  /** The path's parts that the route names with a colon. */
  parts: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  bytes: Buffer;
  /** The body read as JSON or as a form; an empty record otherwise. */
  body: Record<string, unknown>;
  /** Who asks. Only open routes see nobody here. */
  person: PersonRow;
  /** The live connection that must not hear of this change. */
  socketId: string | null;
}

export interface SiteAnswer {
  status?: number;
  headers?: Record<string, string>;
  /** Sent as JSON. */
  body?: unknown;
  /** Sent as it is, with the type that the headers name (else HTML). */
  text?: string | Buffer;
}

export const refusal = (status: number, message: string): SiteAnswer => ({ status, body: { message } });

/** What a form's fields were refused for. */
export const invalid = (errors: Record<string, string[]>): SiteAnswer => ({
  status: 422,
  body: { message: Object.values(errors)[0]?.[0] ?? '', errors },
});


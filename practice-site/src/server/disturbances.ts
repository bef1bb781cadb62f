import { matchPattern } from '../kit/match-pattern';

/** Selects requests by their method and path. An endpoint can be passed as one. */
export interface RequestPattern {
  method?: string;
  /** A path, with `:name` for any one part, or its beginning followed by "*". Every path if not given. */
  path?: string;
  except?: string;
}

export interface Disturbance extends RequestPattern {
  lateMs?: number;
  /** Sent in the place of the site's own response. */
  answer?: CannedAnswer;
  /** The connection is cut before the site does anything. */
  cut?: boolean;
  /** The site does the work, and then the connection is cut: saved, but the response was lost. */
  loseResponse?: boolean;
  /** How many requests it disturbs; all of them if not given. */
  times?: number;
  /** Picks among the matching requests. */
  picks?(method: string, path: string): boolean;
}

export interface CannedAnswer {
  status?: number;
  /** Sent as JSON. */
  body?: unknown;
  /** Sent as it is, as HTML. */
  text?: string | Buffer;
}

export interface HoldOptions {
  /**
   * With "request", the default, the site does nothing until the release. With "response" it does the work at once
   * and keeps the response back, which may be stale by the time it arrives.
   */
  at?: 'request' | 'response';
  /** How many requests are held; only the next one if not given. */
  times?: number;
}

export interface Hold {
  /** Resolves once a request is being held. */
  arrived(): Promise<void>;
  release(): void;
}

export type Disturbances = ReturnType<typeof createDisturbances>;

/** What tests and developers put between a client and the routes. */
export function createDisturbances() {
  const disturbances = new Set<Disturbance>();
  const holds = new Set<RequestPattern & HoldOptions & { wait(): Promise<void> }>();

  return {
    disturb(given: Disturbance): () => void {
      const disturbance = { ...given };
      disturbances.add(disturbance);
      return () => void disturbances.delete(disturbance);
    },

    hold({ method, path, except }: RequestPattern, { at = 'request', times = 1 }: HoldOptions = {}): Hold {
      const arrival = gate();
      const release = gate();
      const wait = () => {
        arrival.open();
        return release.opened;
      };
      const hold = { method, path, except, at, times, wait };
      holds.add(hold);
      return {
        arrived: () => arrival.opened,
        release() {
          holds.delete(hold);
          release.open();
        },
      };
    },

    /** Returns the disturbance and the hold that apply to a request, and counts the request towards their `times`. */
    take: (method: string, path: string) => ({
      disturbance: takeFrom(disturbances, method, path),
      hold: takeFrom(holds, method, path),
    }),
  };
}

export function cannedResponse({ status = 200, body, text }: CannedAnswer): Response {
  if (text !== undefined) {
    const content = typeof text === 'string' ? text : new Uint8Array(text);
    return new Response(content, {
      status,
      headers: { 'content-type': 'text/html; charset=utf-8' },
    });
  }
  return body === undefined ? new Response(null, { status }) : Response.json(body, { status });
}

function takeFrom<Rule extends RequestPattern & Pick<Disturbance, 'times' | 'picks'>>(
  rules: Set<Rule>,
  method: string,
  path: string,
): Rule | undefined {
  const rule = [...rules].find(
    (each) => matchesRequest(each, method, path) && (each.picks?.(method, path) ?? true),
  );
  if (rule?.times !== undefined && --rule.times <= 0) rules.delete(rule);
  return rule;
}

export function matchesRequest(pattern: RequestPattern, method: string, path: string): boolean {
  const matches = (wanted: string) =>
    wanted.endsWith('*') ? path.startsWith(wanted.slice(0, -1)) : matchPattern(wanted, path, '/') !== null;
  if (pattern.method && pattern.method !== method) return false;
  if (pattern.except && matches(pattern.except)) return false;
  return pattern.path === undefined || matches(pattern.path);
}

function gate() {
  let open!: () => void;
  const opened = new Promise<void>((resolve) => (open = resolve));
  return { open, opened };
}

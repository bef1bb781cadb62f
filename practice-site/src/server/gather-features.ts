/*
 * Merges what the features declare into the one set of routes, channels, streams, seeds and
 * services that a site runs on. Every kind passes through `uniqueMap`, which throws on a repeated
 * name, so a clash surfaces while gathering, before `start` can be called. Routes are then sorted
 * so that fixed paths win over parameters, while channels keep the order of their features.
 */
import type { Feature, Seed } from '../kit/feature';
import type { Route } from '../kit/serve';
import type { Site } from '../kit/site';

/** Joins what the features declare. Throws when two of them declare the same thing. */
export function gatherFeatures(features: Feature[]) {
  const named = <Value>(kind: string, pick: (feature: Feature) => Record<string, Value> | undefined) =>
    uniqueMap(
      kind,
      features.flatMap((feature) => Object.entries(pick(feature) ?? {})),
    );
  const routes = features.flatMap((feature) => feature.routes ?? []);
  const channels = features.flatMap((feature) => feature.channels ?? []);
  // Called only for its throw; the map is dropped. With parameter names blanked, `GET /rows/:id`
  // and `GET /rows/:key` both become `GET /rows/:` and clash.
  uniqueMap(
    'route',
    routes.map((route) => [`${route.method} ${withoutParamNames(route.path)}`, route]),
  );
  uniqueMap(
    'channel',
    channels.map((each) => [
      `${each.isPresence ? 'presence' : 'private'}-${withoutParamNames(each.name)}`,
      each,
    ]),
  );

  return {
    // The first route that matches answers, so `/rows/groups` has to come before `/rows/:id`.
    routes: routes.toSorted((one, other) => rankOf(one).localeCompare(rankOf(other))),
    channels,
    streams: named('stream', (feature) => feature.streams),
    seeds: named<Seed>('seed', (feature) => feature.seeds),
    services: named<(site: Site) => unknown>('service', (feature) => feature.services),
    start: (site: Site) => features.forEach((feature) => feature.start?.(site)),
  };
}

function uniqueMap<Value>(kind: string, entries: [string, Value][]): Map<string, Value> {
  const map = new Map<string, Value>();
  for (const [name, value] of entries) {
    if (map.has(name)) throw new Error(`The ${kind} "${name}" is declared twice.`);
    map.set(name, value);
  }
  return map;
}

const withoutParamNames = (pattern: string) => pattern.replace(/:\w+/g, ':');

/**
 * One digit per path part, 1 for a parameter: `/rows/groups` gives "000" and `/rows/:id` gives
 * "001", which sorts later. Equal ranks keep their declared order, as the sort is stable.
 */
const rankOf = ({ path }: Route) =>
  path
    .split('/')
    .map((part) => (part.startsWith(':') ? 1 : 0))
    .join('');

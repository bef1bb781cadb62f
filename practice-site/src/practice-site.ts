import { getRequestListener } from '@hono/node-server';
import { setMaxListeners } from 'node:events';
import type { Feature, SiteData } from './kit/feature';
import type { LeavesOut } from './kit/least-reply';
import type { Site, SiteSettings } from './kit/site';
import { isAskedFromHere } from './server/asked-from-here';
import { channelAuthRoute } from './server/channel-auth-route';
import { createSite } from './server/create-site';
import { openDataFolder, type DataFolder, type DataFolderOptions } from './server/data-folder/data-folder';
import { createDatabase, type RowsByTable } from './server/database';
import { disturbRoutes } from './server/disturb-routes';
import { createDisturbances, matchesRequest } from './server/disturbances';
import type { Disturbance, Hold, HoldOptions, RequestPattern } from './server/disturbances';
import { gatherFeatures } from './server/gather-features';
import { listen } from './server/listen';
import { createLiveSocket } from './server/live-socket';
import { plantSeeds } from './server/plant-seeds';
import { createRequestChanges } from './server/request-changes';
import { createSiteApp, type AskedRequest } from './server/site-app';
import { createSyncService, type SyncService } from './server/sync-service/sync-service';

export interface PracticeSiteOptions extends Partial<SiteSettings> {
  /** A free port is taken if none is given. */
  port?: number;
  /** The example data to plant besides the people and projects, which every site has. */
  seeds?: string[] | 'all';
  /** Rows to put into the tables after the seeds. */
  data?: SiteData;
  /**
   * Where tables, files and sign-ins are kept. Without it they stay in memory. Only a site that keeps them is closed to
   * the computer's other users.
   */
  dataFolder?: DataFolderOptions;
  /** Features besides those of the `features` folder. */
  features?: Feature[];
  now?(): number;
}

/** The site as its features see it, and what a test needs besides. */
export interface PracticeSite extends Site {
  /** Keeps the clients' own databases in step with the tables. */
  sync: SyncService;
  /**
   * Every request that the site has answered, in the order of the responses, even if a disturbance then lost the
   * response. Stays empty on a site with a data folder.
   */
  asked: AskedRequest[];
  /** Those of `asked` that match an endpoint or another pattern. */
  askedFor(request: RequestPattern): AskedRequest[];
  /** Every row, by the name of its table. */
  dump(): RowsByTable;
  /** Requests that no route knows. Any that are left here make `close` reject. */
  unknown: string[];
  /** What handlers, streams and background work threw. Any that are left here make `close` reject. */
  faults: unknown[];
  /** Answers matching requests late, with another response, or never. Returns the function that ends this. */
  disturb(disturbance: Disturbance): () => void;
  /** Keeps the next matching request waiting until it is released, to set up a race by hand. */
  hold(request: RequestPattern, options?: HoldOptions): Hold;
  close(): Promise<void>;
}

const FEATURES = Object.values(
  import.meta.glob<Feature>('./features/**/feature.ts', { eager: true, import: 'default' }),
);

/** The default of `leavesOut`, with which all tests can be run on a site that sends less. */
const LEAVES_OUT = (process.env['SITE_LEAVES_OUT'] ?? 'nothing') as LeavesOut;

/** A small site to develop and test against, for the programs and pages of one user of one computer. */
export async function startPracticeSite(options: PracticeSiteOptions = {}): Promise<PracticeSite> {
  const {
    minimumBuild = 1,
    accessSeconds = 3600,
    pace = 0,
    syncLagMs = 5,
    seeds = [],
    otherNames = [],
    leavesOut = LEAVES_OUT,
  } = options;
  const features = gatherFeatures([...FEATURES, ...(options.features ?? [])]);
  const asked: AskedRequest[] = [];
  const unknown: string[] = [];
  const faults: unknown[] = [];
  const onFault = (error: unknown) => {
    console.error('[practice site]', error);
    faults.push(error);
  };
  const closing = new AbortController();
  setMaxListeners(0, closing.signal);

  const changes = createRequestChanges();
  const database = createDatabase(changes);
  const { server, address } = await listen({
    port: options.port ?? 0,
    forOneUser: Boolean(options.dataFolder),
  });
  let folder: DataFolder | null = null;
  try {
    if (options.dataFolder) folder = await openDataFolder(database, options.dataFolder);
  } catch (error) {
    server.close();
    throw error;
  }
  const site = createSite({
    address,
    keptFolder: folder?.keptFolder ?? null,
    tables: database.tables,
    bytes: folder?.bytes ?? new Map(),
    services: features.services,
    changes,
    live: createLiveSocket({ server, key: 'practice' }),
    settings: { minimumBuild, accessSeconds, pace, syncLagMs, otherNames, leavesOut },
    now: options.now ?? Date.now,
    closing: closing.signal,
    onFault,
  });
  const sync = createSyncService({ server, site, database, streams: features.streams, onFault });
  const disturbances = createDisturbances();
  const app = createSiteApp({
    site,
    routes: [channelAuthRoute(features.channels), ...disturbRoutes(disturbances), ...features.routes],
    disturbances,
    changes,
    // A site that a person uses all day must not hold on to every upload.
    onAnswered: (request) => options.dataFolder || asked.push(request),
    onUnknown(request) {
      unknown.push(request);
      options.dataFolder?.say(`The practice site has no route for ${request}.`);
    },
    onFault,
  });
  const answer = getRequestListener(app.fetch, { overrideGlobalObjects: false });
  server.on('request', (request, response) => {
    response.setHeader('Date', new Date(site.now()).toUTCString());
    if (isAskedFromHere(request)) void answer(request, response);
    else response.writeHead(403).end();
  });

  const stop = async () => {
    closing.abort();
    sync.close();
    site.live.close();
    server.closeAllConnections();
    await new Promise((resolve) => server.close(resolve));
    folder?.close();
    folder = null;
  };

  try {
    await plantSeeds(site, features.seeds, ['people', ...(seeds === 'all' ? features.seeds.keys() : seeds)]);
    database.load(options.data ?? {});
    features.start(site);
  } catch (error) {
    await stop();
    throw error;
  }

  return {
    ...site,
    sync,
    asked,
    askedFor: (request) => asked.filter(({ method, path }) => matchesRequest(request, method, path)),
    dump: database.dump,
    unknown,
    faults,
    disturb: disturbances.disturb,
    hold: disturbances.hold,
    async close() {
      await stop();
      if (faults.length > 0) throw new AggregateError(faults, `The site failed: ${faults.join('; ')}`);
      if (unknown.length > 0) throw new Error(`No route knows ${unknown.join(', ')}.`);
    },
  };
}

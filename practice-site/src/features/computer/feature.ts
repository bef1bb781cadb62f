/*
 * Connects the Computers service to HTTP: one open route publishes the signing key, one takes a
 * Computer's reports, and the rest let its runners list, take and answer requests. The routes keep
 * no state of their own. Reports go into two tables, which the service reads when it is asked for
 * something, and requests stay in the service.
 */
import { randomUUID } from 'node:crypto';
import { reportComputerEndpoint, siteKeyEndpoint } from '@velmora/core/work-folder/computer-endpoints';
import { defineFeature } from '../../kit/feature';
import { type Route, serve, serveOpen } from '../../kit/serve';
import { ownRows } from '../../kit/sync-stream';
import { type Asker, type Computers, createComputers, REQUEST_WIRES } from './computers';
import { publicKeyOf } from './signing-key';

declare module '../../kit/feature' {
  interface SiteServices {
    computers: Computers;
  }
}

const REPORT_AGAIN_SECONDS = 60;

const computerRoutes = [
  serveOpen(siteKeyEndpoint, (_, { tables }) => ({
    algorithm: 'ed25519' as const,
    public_key: publicKeyOf(tables),
  })),

  serve(reportComputerEndpoint, ({ person, body }, { tables, time }) => {
    const { key, name, platform, kinds, abilities, browser_kinds: browserKinds } = body;
    // Two people who share one installation each have a Computer of their own.
    const id = tables.computerReports.find({ personId: person.id, key })?.id ?? randomUUID();
    // Both rows need the same id, since `ask` looks up the two with one `computerId`. The time
    // noted here decides whether the Computer counts as online.
    tables.computers.put({ id, user_id: person.id, name, platform, reported_at: time() });
    tables.computerReports.put({ id, personId: person.id, key, kinds, abilities, browserKinds });
    return { data: { id, report_again_in: REPORT_AGAIN_SECONDS } };
  }),

  ...requestRoutes('folder'),
  ...requestRoutes('browser'),
];

/**
 * The person comes from the sign-in and the runner from the route, so a caller can't name another
 * asker in the request.
 */
function requestRoutes(runner: Asker['runner']): Route[] {
  const { waiting, take, answer } = REQUEST_WIRES[runner];
  return [
    serve(waiting, ({ person, query }, { services }) => ({
      data: services.computers.waitingFor({ personId: person.id, runner }, query.computer_key),
    })),
    serve(take, ({ person, params }, { services }) => ({
      data: services.computers.take({ personId: person.id, runner }, params.id),
    })),
    serve(answer, ({ person, params, body }, { services }) =>
      services.computers.answer({ personId: person.id, runner }, params.id, body),
    ),
  ];
}

export default defineFeature({
  routes: computerRoutes,
  services: { computers: createComputers },
  streams: {
    my_computers: { isDefault: true, rows: ownRows('computers', 'user_id') },
  },
});

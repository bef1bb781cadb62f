/*
 * Serves samples over HTTP by joining the shared permission, history and sharing routes with five
 * routes of its own. The routes that take an id first require a right on that sample, then write
 * through the helpers of the sample kind. Except for the template cards, each of these five ends
 * by building its answer afresh from the stored row, so the caller sees the state after the write.
 */
import { defineFeature } from '../../kit/feature';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import type { Executor, ExecutorKind } from '../../shared/permission/executors';
import { sampleEndpoints, type Sample } from './sample-endpoints';
import {
  sampleHistory,
  sampleRights,
  sampleSharing,
  sampleTemplates,
  writeText,
  type SampleRow,
} from './sample-kind';
import { samplesSeed } from './seed';

/**
 * Interface merging adds these names to the kit's own types, which is what lets
 * `site.tables.samples` and the seed name `samples` type-check.
 */
declare module '../../kit/feature' {
  interface SiteRows {
    samples: SampleRow;
    /** AI Agents and workflows that tests add, only to have somebody to grant things to. */
    sampleExecutors: Executor & { kind: ExecutorKind };
  }
  interface SiteSeeds {
    samples: true;
  }
}

/**
 * The smallest kind of thing that has a Grant List, a history, a Share Page and templates. No app shows it. The
 * shared screens are tested against it, and a real kind can be copied from it.
 */
export default defineFeature({
  routes: [
    ...sampleRights.routes,
    ...sampleHistory.routes,
    ...sampleSharing.routes,

    serve(sampleEndpoints.read, ({ person, params }, site) => {
      // This comes before `answerOf`, which takes it for granted that the row exists.
      sampleRights.require(site, person.id, params.id, 'view');
      return answerOf(site, person.id, params.id);
    }),

    serve(sampleEndpoints.make, ({ person, body }, site) => {
      // Both ways of making a sample end here and differ only in the text. The callback receives
      // the belonging that `create` settled on and spreads it into the new row.
      const make = (text: string) =>
        sampleRights.create(site, person.id, body, (belonging) =>
          site.tables.samples.add({
            ...belonging,
            name: body.name,
            text,
            slug: null,
            isPublic: false,
            updatedAt: site.time(),
          }),
        );
      const { id } = body.template_id
        ? sampleTemplates.adopt(site, person.id, body.template_id, ({ content }) => make(content))
        : make('');
      return answerOf(site, person.id, id);
    }),

    serve(sampleEndpoints.change, ({ person, params: { id }, body }, site) => {
      const { text, shared_as_template: isShared } = body;
      sampleRights.require(site, person.id, id, 'edit');
      // Sharing is set before the other fields are saved, yet a refusal by `saveFields` must undo
      // it too: a test sends a valid switch with an unknown owner and expects unchanged cards.
      if (isShared !== undefined) sampleTemplates.setShared(site, person.id, id, isShared);
      sampleRights.saveFields(site, person.id, id, body);
      // Only a missing text is skipped. The write has to happen inside `track`, which makes the
      // history record around it.
      if (text !== undefined)
        sampleHistory.track(site, id, { personId: person.id }, () => writeText(site, id, text));
      return answerOf(site, person.id, id);
    }),

    serve(sampleEndpoints.cards, ({ person }, site) => ({ data: sampleTemplates.cards(site, person.id) })),

    serve(sampleEndpoints.sync, ({ person, params: { id } }, site) => {
      sampleRights.require(site, person.id, id, 'edit');
      const { content } = sampleTemplates.latestFor(site, id);
      sampleHistory.track(site, id, { personId: person.id }, () => writeText(site, id, content));
      return answerOf(site, person.id, id);
    }),
  ],
  seeds: { samples: samplesSeed },
  start({ services, tables }) {
    for (const kind of ['agent', 'workflow'] as const) {
      // The table is queried whenever the callback runs, so executors added after the start are
      // found as well.
      services.executors.offer(kind, () => tables.sampleExecutors.where({ kind }));
    }
  },
});

function answerOf(site: Site, personId: string, id: string): Sample {
  const { name, text } = site.tables.samples.get(id)!;
  return {
    id,
    name,
    text,
    can_edit: sampleRights.may(site, personId, id, 'edit'),
    permissions: sampleRights.addressFor(site, personId, id),
    template_source: sampleTemplates.sourceOf(site, personId, id),
    template_numbers: sampleTemplates.numbersOf(site, personId, id),
  };
}

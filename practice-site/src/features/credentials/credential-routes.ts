/*
 * Handles the requests that list, create, change, stop and delete credentials, next to the
 * permission routes that credentialRights brings along. Input passes through the checks at the
 * bottom before it is stored, and a failed check throws a refusal. The routes for an existing
 * credential start with editableRow, so a missing row or a missing edit right ends the request
 * before any write.
 */
import { credentialEndpoints as endpoints } from '@velmora/core/credentials/credential-requests';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { found, invalid } from '../../kit/refusal';
import { route, serve, type RequestOf } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { placeOf, projectChoicesOf } from '../../shared/permission/places';
import { connectAddress } from './connect-page';
import {
  credentialRights,
  FACEBOOK_PAGE,
  GITHUB_ACCOUNT,
  GOOGLE_ACCOUNT,
  type CredentialRow,
} from './credential-kind';
import { checkedData, TYPED_KINDS, typedKindOf } from './typed-kinds';

const PATH = '/credential/api/credentials/:id';

export const credentialRoutes = [
  ...credentialRights.routes,

  serve(endpoints.kinds, () => ({ data: TYPED_KINDS })),

  serve(endpoints.places, ({ person }, site) => {
    const { lists, newAddress } = credentialRights;
    // A null among the choices stands for the private place, which is how it gets its flag.
    const places = projectChoicesOf(site, person.id).map((projectId) => ({
      ...placeOf(site, projectId),
      private: projectId === null,
    }));
    // Gives the same places for each service, but with the address that starts a sign-in for that
    // service and place.
    const connectTo = (service: string) => ({
      places: places.map((place) => ({ ...place, url: connectAddress({ service, place: place.value }) })),
      start: PRIVATE_PLACE,
    });
    // The form opens on the private place, so the suggested grants are worked out for a private
    // credential of this person.
    const starting = lists.starting(site, { ownerId: person.id, projectId: null });
    return {
      saveTo: {
        places: places.map((place) => ({
          ...place,
          url: `/credential/api/places/${place.value}/credentials`,
          candidates: `${newAddress}/candidates/${place.value}`,
        })),
        start: PRIVATE_PLACE,
        owner: { id: person.id, name: person.name },
        grants: lists.described(site, starting, null),
        words: [...credentialRights.offered],
        people: `${newAddress}/people`,
      },
      connectTo: connectTo(FACEBOOK_PAGE),
      accountConnectTo: {
        github: { ...connectTo(GITHUB_ACCOUNT), install_url: `${site.address}${connectAddress({})}` },
        google: connectTo(GOOGLE_ACCOUNT),
      },
    };
  }),

  serve(endpoints.create, ({ person, params, body }, site) => {
    const { name, type, data, grants } = body;
    // checkedName and checkedData throw here, before credentialRights.create is called, so bad
    // input leaves no half-made credential.
    const content = { name: checkedName(name), type, data: checkedData(type, data), updatedAt: site.time() };
    const fields = { place: params.place, grants };
    credentialRights.create(site, person.id, fields, (belonging) =>
      site.tables.credentials.add({ ...belonging, ...content }),
    );
  }),

  serve(endpoints.save, ({ person, params, body }, site) => {
    const row = editableRow(site, person.id, params.id);
    const { id } = row;
    // Must come before saveFields: a refused name, value or Brand then stops the request while the
    // grants are still unchanged.
    const change = changeOf(site, row, body);
    credentialRights.saveFields(site, person.id, id, body);
    site.tables.credentials.patch(id, { ...change, updatedAt: site.time() });
  }),

  route('DELETE', PATH, ({ person, params }, site) => {
    // Called for its refusals alone; the returned row is not needed.
    editableRow(site, person.id, params.id);
    site.tables.credentials.remove(params.id);
    credentialRights.lists.remove(site, params.id);
  }),

  route('POST', `${PATH}/stop`, ({ person, params }, site) => {
    editableRow(site, person.id, params.id);
    // The row and its Grant List stay, but mayUse in credential-kind refuses a stopped credential
    // whatever the list says.
    site.tables.credentials.patch(params.id, { status: 'stopped', updatedAt: site.time() });
  }),
];

function editableRow(site: Site, personId: string, id: string): CredentialRow {
  const row = found(site.tables.credentials.get(id), '找不到這個憑證，它可能已經刪除了。');
  credentialRights.require(site, personId, id, 'edit');
  return row;
}

type SaveBody = RequestOf<typeof endpoints.save>['body'];

function changeOf(site: Site, row: CredentialRow, body: SaveBody): Partial<CredentialRow> {
  // A Facebook page keeps the name that it has there, and a saved Brand is never cleared.
  if (row.type === FACEBOOK_PAGE) {
    // A Brand that is missing and one that is null both mean no change.
    const brand = body.post_prompt ?? null;
    return brand === null ? {} : { brand: checkedBrand(site, row.id, brand) };
  }
  // Absent inputs add no key, so the patch leaves their stored values alone. Data that is sent
  // replaces the stored data as a whole.
  return {
    ...(body.name !== undefined && { name: checkedName(body.name) }),
    // The tokens of a connected account come from its service alone.
    ...(body.data && typedKindOf(row.type) && { data: checkedData(row.type, body.data) }),
  };
}

function checkedName(name: string): string {
  const trimmed = name.trim();
  // The limits apply after trimming, so a name of spaces is refused, and spaces around a name of
  // 100 characters do no harm.
  if (trimmed === '' || trimmed.length > 100) throw invalid({ name: ['名稱要有 1 到 100 個字。'] });
  return trimmed;
}

function checkedBrand({ tables }: Site, id: string, brand: string): string {
  const refuse = (why: string) => invalid({ post_prompt: [why] });
  if (!/^[a-z0-9-]+$/.test(brand)) throw refuse('品牌代碼只能用小寫英文、數字和 -。');
  // The credential's own row is skipped, so saving its present Brand again is accepted.
  if (tables.credentials.where({ brand }).some((row) => row.id !== id))
    throw refuse('這個品牌已經給另一個粉專用了。');
  return brand;
}

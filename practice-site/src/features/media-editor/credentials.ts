import { MODEL_LAB_NAMES } from '@velmora/core/ai-agent/settings/models/model-picks';
import type { UsableCredential } from '@velmora/core/media-editor/usable-credentials';
import type { Site } from '../../kit/site';
import { credentialRights } from '../credentials/credential-kind';

/** The keys of model labs that a person may pay with: their own, and those that are granted to them. */
export const usableCredentialsOf = (site: Site, personId: string): UsableCredential[] =>
  site.tables.credentials
    .all()
    .filter(
      ({ id, type, status }) =>
        type in MODEL_LAB_NAMES && status !== 'stopped' && credentialRights.may(site, personId, id, 'view'),
    )
    .map(({ id, name, type, projectId }) => {
      const project = projectId === null ? undefined : site.tables.projects.get(projectId);
      return { id, name, kind: type, place: project ? { name: project.name } : null };
    });

import { MODEL_LAB_NAMES } from '@velmora/core/ai-agent/settings/models/model-picks';
import type { UsableCredential } from '@velmora/core/media-editor/make-time-key';
import type { Site } from '../../kit/site';
import { isProjectMember } from '../../shared/projects';

/** The keys of model labs that a person may pay with: their own, and those of their projects. */
export const usableCredentialsOf = ({ tables }: Site, personId: string): UsableCredential[] =>
  tables.credentials
    .all()
    .filter(
      ({ type, ownerId, projectId }) =>
        type in MODEL_LAB_NAMES &&
        (projectId === null ? ownerId === personId : isProjectMember(tables, personId, projectId)),
    )
    .map(({ id, name, type, projectId }) => {
      const project = projectId === null ? undefined : tables.projects.get(projectId);
      return { id, name, kind: type, place: project ? { id: project.id, name: project.name } : null };
    });

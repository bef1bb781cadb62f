import {
  isLocalEnvironmentOfThisComputer,
  type Environment,
} from '@velmora/core/ai-agent/environments/environment';
import { localFolderPlace } from '@velmora/core/platform/local-folder-place';
import type { ThisComputer } from '@velmora/core/platform/platform-interfaces';
import { readThisComputerId } from '../../this-computer/this-computer-id';

/**
 * Stops what the agent is doing on this computer for a conversation. The site is asked to stop it too, but its own
 * request to this computer is lost while the live connection is down, and a command would run on for minutes.
 */
export async function stopWorkHere(
  thisComputer: ThisComputer | null | undefined,
  conversationId: string,
  environment?: Environment,
): Promise<void> {
  if (!thisComputer?.stopWork) return;
  try {
    const computerId = environment ? await readThisComputerId(thisComputer).catch(() => null) : null;
    await thisComputer.stopWork({
      conversationId,
      ...(environment &&
        isLocalEnvironmentOfThisComputer(environment, computerId) && {
          folder: localFolderPlace(environment.path, environment.wsl_distribution),
        }),
    });
  } catch (error) {
    console.warn('[ai-app] the work on this computer was not stopped:', error);
  }
}

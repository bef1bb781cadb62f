/*
 * Builds the choices of Environments from the environments and computers in the store and the id
 * of this computer. The flag `isKnown` goes along with the rows, because an empty list alone does
 * not tell whether it was read.
 */
import {
  type EnvironmentChoice,
  environmentChoicesOf,
} from '@velmora/core/ai-agent/environments/environment-choices';
import { mapRead, heldRows, type Read } from '@velmora/core/async/read';
import { useStore } from 'zustand';
import { useThisComputerId } from '../../this-computer/use-this-computer-id';
import { useAiChatStores } from '../ai-chat-context';

export function useEnvironmentChoices(): Read<readonly EnvironmentChoice[]> {
  const { parts, environmentList } = useAiChatStores();
  const { environments, computers, isKnown } = useStore(environmentList);
  // While the id is undefined, null is passed and the choices are still built.
  const thisComputerId = useThisComputerId(parts.thisComputer) ?? null;
  return mapRead(heldRows(environments, isKnown), (known) =>
    environmentChoicesOf(known, computers, thisComputerId),
  );
}

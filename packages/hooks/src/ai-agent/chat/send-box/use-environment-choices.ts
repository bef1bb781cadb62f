import {
  type EnvironmentChoice,
  environmentChoicesOf,
} from '@velmora/core/ai-agent/environments/environment-choices';
import { useStore } from 'zustand';
import { useThisComputerId } from '../../this-computer/use-this-computer-id';
import { useAiChatStores } from '../ai-chat-context';

export function useEnvironmentChoices(): EnvironmentChoice[] {
  const { environment, workFolder } = useAiChatStores();
  const folders = useStore(workFolder, (state) => state.folders);
  const computers = useStore(workFolder, (state) => state.computers);
  return environmentChoicesOf(folders, computers, useThisComputerId(environment.thisComputer) ?? null);
}

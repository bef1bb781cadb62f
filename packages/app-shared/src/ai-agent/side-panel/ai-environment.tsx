/*
 * Connects the Environment section of the Side Panel to its data: the synced Environment, its
 * allowances, the running recording and the sandbox. The section itself only gets props, and
 * changes go back through `onChange` and `onStop`.
 */
import type { EnvironmentView } from '@velmora/core/ai-agent/environments/environment-view';
import { useSyncedEnvironment } from '@velmora/hooks/ai-agent/chat/send-box/use-synced-environment';
import { useConversationSandbox } from '@velmora/hooks/ai-agent/chat/side-panel/use-conversation-sandbox';
import { useFolderAllowanceSave } from '@velmora/hooks/ai-agent/chat/side-panel/use-folder-allowance-save';
import { useRunningRecording } from '@velmora/hooks/ai-agent/chat/side-panel/use-running-recording';

import { useRefusalToast } from '../../toast/use-refusal-toast';
import { EnvironmentSection } from './environment-section';

/** With the key, a slow save for one Environment does not turn off the switches of another. */
export function AiEnvironment() {
  const environment = useSyncedEnvironment();
  return environment && <EnvironmentPart key={environment.id} environment={environment} />;
}

/**
 * Expects an Environment that exists, since the outer component renders nothing without one. All
 * the hooks here can therefore use it without a check.
 */
function EnvironmentPart({ environment }: { environment: EnvironmentView }) {
  const { shown, saving, blockedBy, set } = useFolderAllowanceSave(environment);
  const recording = useRunningRecording();
  const sandbox = useConversationSandbox(environment);
  const showRefusal = useRefusalToast();

  return (
    <EnvironmentSection
      environment={environment}
      allowances={{
        ...shown,
        saving,
        blockedBy,
        // `showRefusal` gets the outcome of every finished save, not just of a refused one.
        onChange: (kind, on) => void set(kind, on).then(showRefusal),
      }}
      recording={recording && { ...recording, onStop: () => void recording.stop() }}
      sandbox={sandbox}
    />
  );
}

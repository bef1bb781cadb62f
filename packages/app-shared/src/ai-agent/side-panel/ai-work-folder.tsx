/*
 * Connects the work folder section of the Side Panel to its data: the folder, its allowances, the
 * running recording and the sandbox. Without a folder it renders nothing.
 */
import type { WorkFolderView } from '@velmora/core/ai-agent/environments/work-folder-view';
import { useWorkFolder } from '@velmora/hooks/ai-agent/chat/send-box/use-work-folder';
import { useConversationSandbox } from '@velmora/hooks/ai-agent/chat/side-panel/use-conversation-sandbox';
import { useFolderAllowanceSave } from '@velmora/hooks/ai-agent/chat/side-panel/use-folder-allowance-save';
import { useRunningRecording } from '@velmora/hooks/ai-agent/chat/side-panel/use-running-recording';

import { useRefusalToast } from '../../toast/use-refusal-toast';
import { WorkFolderSection } from './work-folder-section';

/** With the key, a slow save for one Environment does not turn off the switches of another. */
export function AiWorkFolder() {
  const folder = useWorkFolder();
  return folder && <WorkFolderPart key={folder.id} folder={folder} />;
}

/**
 * The allowances come from `shown`, the view of them that the save hook gives, and not straight
 * from `folder`.
 */
function WorkFolderPart({ folder }: { folder: WorkFolderView }) {
  const { shown, saving, blockedBy, set } = useFolderAllowanceSave(folder);
  const recording = useRunningRecording();
  const sandbox = useConversationSandbox(folder);
  const showRefusal = useRefusalToast();

  return (
    <WorkFolderSection
      folder={folder}
      allowances={{
        ...shown,
        saving,
        blockedBy,
        // The outcome of the save goes to `showRefusal`, whether or not the change was accepted. A
        // recording, in contrast, is stopped without passing on any outcome.
        onChange: (kind, on) => void set(kind, on).then(showRefusal),
      }}
      recording={recording && { ...recording, onStop: () => void recording.stop() }}
      sandbox={sandbox}
    />
  );
}

/*
 * Asks for a name and an optional description and hands both to the owner's create callback. The
 * footer button and the Enter key in the name field run the same function, which does nothing
 * while a request is running or the name is blank. The owner is told to close the dialog when the
 * person leaves it or when the callback answers true. After false the dialog stays open with both
 * texts kept, so the person can try again.
 */
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useId, useState } from 'react';

export interface CreateDesignDialogProps {
  /** Returns whether the design was created. */
  onCreate(name: string, description?: string): Promise<boolean>;
  onClose(): void;
}

/** The dialog 建立新的設計. Closing it does not cancel a request that was already sent. */
export function CreateDesignDialog({ onCreate, onClose }: CreateDesignDialogProps) {
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const [isMaking, setMaking] = useState(false);
  const isMounted = useIsMounted();
  const nameId = useId();
  const descriptionId = useId();
  // Only this check trims. A name of three spaces is refused, but " Poster " is passed on with its
  // spaces.
  const mayMake = !isMaking && name.trim() !== '';

  const make = async () => {
    // The Enter key calls this function without going through the disabled button, so the check is
    // needed here too.
    if (!mayMake) return;
    setMaking(true);
    // An empty description becomes undefined, while one that holds only spaces is passed on as it
    // is.
    const isMade = await onCreate(name, description || undefined);
    setMaking(false);
    // The person may have closed this dialog during the request and opened a new one. Without the
    // mount check, the late answer would close that new dialog.
    if (isMade && isMounted()) onClose();
  };

  return (
    <ModalShell
      title="建立新的設計"
      widthClass="max-w-100"
      bodyClass="space-y-4 p-4"
      closesOnBackdrop
      saving={isMaking}
      onClose={onClose}
      footer={
        <>
          <Button variant="outline" disabled={isMaking} onClick={onClose}>
            取消
          </Button>
          <Button disabled={!mayMake} onClick={() => void make()}>
            {isMaking ? '建立中...' : '建立設計'}
          </Button>
        </>
      }
    >
      <Label label="名稱" required htmlFor={nameId}>
        <TextInput
          id={nameId}
          required
          placeholder="輸入設計名稱"
          value={name}
          onChange={(words) => setName(String(words))}
          onKeyDown={(event) => {
            // An Enter that only confirms a word in an input method, as when typing Chinese, must
            // not submit the form.
            if (event.key !== 'Enter' || isImeKey(event.nativeEvent)) return;
            event.preventDefault();
            void make();
          }}
        />
      </Label>
      <Label label="說明" htmlFor={descriptionId}>
        <Textarea
          id={descriptionId}
          rows={3}
          placeholder="輸入設計說明（選填）"
          value={description}
          onChange={setDescription}
        />
      </Label>
    </ModalShell>
  );
}

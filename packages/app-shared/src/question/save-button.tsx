import { SAVE_WITHOUT_IMPORT_QUESTION } from '@velmora/core/custom-table/transfer/transfer-words';
import { saveWithoutAddingQuestion } from '@velmora/core/permission/permission-words';
import { SAVE_LABEL, SAVING_LABEL } from '@velmora/core/settings/settings-words';
import { awaitsBlocks, nameNotAdded } from '@velmora/core/web/document/late-blocks';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { Button, type ButtonProps } from '@velmora/ui/button/button';
import { useContext, useRef } from 'react';

/**
 * The button 儲存 of a dialog or form. It asks first if something was chosen there that the save would leave out, such as
 * a person who was not added to the 權限 yet.
 */
export function SaveButton({ saving, disabled, onClick, ...rest }: ButtonProps & { saving: boolean }) {
  const { askToConfirm } = useContext(PlatformContext);
  const isAgreed = useRef(false);
  return (
    <Button
      {...rest}
      disabled={saving || disabled}
      onClick={(event) => {
        const button = event.currentTarget;
        const question = isAgreed.current ? null : questionBeforeSave(button);
        isAgreed.current = false;
        if (!question || !askToConfirm) return onClick?.(event);
        event.preventDefault();
        void askToConfirm.ask(question).then((yes) => {
          if (!yes) return;
          // The button may be off or gone by now, and then this does nothing.
          isAgreed.current = true;
          button.click();
          isAgreed.current = false;
        });
      }}
    >
      {saving ? SAVING_LABEL : SAVE_LABEL}
    </Button>
  );
}

function questionBeforeSave(button: HTMLButtonElement): string | null {
  const form = button.form ?? button.closest('[role="dialog"]');
  if (!form || !awaitsBlocks(form)) return null;
  const name = nameNotAdded(form);
  return name === null ? SAVE_WITHOUT_IMPORT_QUESTION : saveWithoutAddingQuestion(name);
}

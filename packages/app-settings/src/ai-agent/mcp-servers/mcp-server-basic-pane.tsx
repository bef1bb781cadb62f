/*
 * Renders the inputs for the connection of an MCP server, in a general section and an HTTP
 * section. The draft store is the shared state: each box subscribes to its own value and writes
 * back through the store's `edit` or `editHeaders`. The pane itself does not subscribe, and passes
 * just the store and the lock down. Validation and saving are not done here.
 */
import { MCP_SERVER_TIMEOUT } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-boxes';
import type { McpServer } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import {
  MCP_SERVER_BASIC_SECTION,
  MCP_SERVER_ENABLED_HELP,
  MCP_SERVER_FIELD_LABELS as LABELS,
  MCP_SERVER_HEADER_KEY_PLACEHOLDER,
  MCP_SERVER_HEADERS_HELP,
  MCP_SERVER_HTTP_SECTION,
  MCP_SERVER_NAME_HELP,
  MCP_SERVER_PREFIX_HELP,
  MCP_SERVER_TOKEN_PLACEHOLDER,
  MCP_SERVER_URL_HELP,
  MCP_SERVER_URL_PLACEHOLDER,
  mcpServerTokenHelp,
} from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-words';
import type { McpServerDraftStore } from '@velmora/hooks/ai-agent/settings/mcp-server-draft-store';
import { KeyValueInput } from '@velmora/ui/form/text-box/key-value-input';
import { Label } from '@velmora/ui/form/label';
import { SecretInput } from '@velmora/ui/form/text-box/secret-input';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput, type TextInputProps } from '@velmora/ui/form/text-box/text-input';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useId, type ReactNode } from 'react';
import { useStore } from 'zustand';

/**
 * Limits the name box alone. The other text boxes get no length limit from this pane.
 */
const NAME_MAX_LENGTH = 100;

interface BoxProps {
  /**
   * The store object itself and not its values, so that passing it down causes no render when a
   * value changes.
   */
  store: McpServerDraftStore;
  disabled: boolean;
}

/**
 * The 基本 tab: how the site connects to the server. Each input reads only its own field, so that typing renders
 * nothing else.
 */
export function McpServerBasicPane({
  store,
  server,
  readonly,
}: {
  store: McpServerDraftStore;
  /**
   * Used just for the help below the token, which depends on the stored server. The values in the
   * inputs come from the store.
   */
  server: McpServer | null;
  readonly: boolean;
}) {
  // Spread into each box, so that no box can miss the lock when the form is readonly.
  const shared = { store, disabled: readonly };
  return (
    <>
      <Section title={MCP_SERVER_BASIC_SECTION}>
        <TextBox {...shared} box="name" maxLength={NAME_MAX_LENGTH} help={MCP_SERVER_NAME_HELP} />
        <div className="grid grid-cols-1 items-end gap-4 @sm:grid-cols-[1fr_6rem]">
          <SwitchBox {...shared} box="enabled" help={MCP_SERVER_ENABLED_HELP} />
          <TextBox {...shared} box="timeout" type="number" {...MCP_SERVER_TIMEOUT} />
        </div>
        <SwitchBox {...shared} box="toolNamePrefix" help={MCP_SERVER_PREFIX_HELP} />
      </Section>
      <Section title={MCP_SERVER_HTTP_SECTION}>
        <TextBox
          {...shared}
          box="url"
          type="url"
          placeholder={MCP_SERVER_URL_PLACEHOLDER}
          help={MCP_SERVER_URL_HELP}
        />
        <TextBox
          {...shared}
          box="token"
          placeholder={MCP_SERVER_TOKEN_PLACEHOLDER}
          help={mcpServerTokenHelp(server)}
        />
        <HeadersBox {...shared} />
      </Section>
    </>
  );
}

/**
 * A frame with a title around a group of boxes. It knows nothing of the store.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="space-y-4 rounded-xl border border-line p-3 @sm:p-4">
      <FormPaneTitle>{title}</FormPaneTitle>
      {children}
    </section>
  );
}

interface TextBoxProps
  extends BoxProps, Pick<TextInputProps, 'type' | 'placeholder' | 'maxLength' | 'min' | 'max'> {
  /**
   * The boxes that are edited as text. The timeout belongs here as well: its input is of type
   * number, but the draft gets a text.
   */
  box: 'name' | 'timeout' | 'url' | 'token';
  help?: string;
}

/**
 * Joins a label, an input and an optional help text for one field of the draft. What is left of
 * the props, such as `type` or `min`, goes to the input.
 */
function TextBox({ store, box, help, ...input }: TextBoxProps) {
  // Ties the label to the input, and the help to the input by the suffix `-help`. A fixed id could
  // clash with another box on the page.
  const id = useId();
  // The selector returns one value, so a change in another box leaves this result equal and causes
  // no render here.
  const value = useStore(store, ({ boxes }) => boxes[box]);
  // `box` is fixed for each place in the pane, so the component does not switch between renders. A
  // switch would mount a new input and lose the focus.
  const Input = box === 'token' ? SecretInput : TextInput;
  // The input may report a number, so the value is turned into text before it is stored: 30
  // becomes '30'. `edit` gets one field and is relied on to leave the others as they are.
  return (
    <Label label={LABELS[box]} htmlFor={id}>
      <Input
        {...input}
        id={id}
        value={value}
        onChange={(typed: string | number) => store.getState().edit({ [box]: String(typed) })}
        aria-describedby={help && `${id}-help`}
      />
      {help && (
        <StatusText id={`${id}-help`} size="xs">
          {help}
        </StatusText>
      )}
    </Label>
  );
}

function SwitchBox({
  store,
  box,
  help,
  disabled,
}: BoxProps & { box: 'enabled' | 'toolNamePrefix'; help: string }) {
  // The switch reports a boolean, which is stored without conversion, unlike the values of the
  // text boxes.
  return (
    <ToggleWithNote
      title={LABELS[box]}
      note={help}
      disabled={disabled}
      pressed={useStore(store, ({ boxes }) => boxes[box])}
      onPressedChange={(on) => store.getState().edit({ [box]: on })}
    />
  );
}

/**
 * Edits the headers as rows. The label has no `htmlFor`, because the rows hold several inputs and
 * not one.
 */
function HeadersBox({ store, disabled }: BoxProps) {
  // The component subscribes to `boxes.headers` alone, while `headerRows` is read once per render.
  // The typed rows live in the store because a row without a name is no finished header yet, but
  // must still be there after the user has looked at another tab.
  return (
    <Label label={LABELS.headers}>
      <StatusText size="xs">{MCP_SERVER_HEADERS_HELP}</StatusText>
      <KeyValueInput
        value={useStore(store, ({ boxes }) => boxes.headers)}
        typedRows={store.getState().headerRows}
        onChange={store.getState().editHeaders}
        keyPlaceholder={MCP_SERVER_HEADER_KEY_PLACEHOLDER}
        disabled={disabled}
      />
    </Label>
  );
}

import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ProgramHost } from './program-host';
import { windowsSystemProgram } from './program-paths';

/**
 * Makes PowerShell write UTF-8, including files that a command writes with ">". Otherwise they would be UTF-16, which
 * the agent treats as binary. Progress reports are turned off, because they would appear as XML on the error stream.
 */
const WINDOWS_OUTPUT_IN_UTF8 =
  "$ProgressPreference = 'SilentlyContinue'; " +
  "$PSDefaultParameterValues['Out-File:Encoding'] = 'utf8'; " +
  '$OutputEncoding = [Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false';

/** Returns the program and its arguments that run a command in the computer's shell. */
export function shellCommand(
  command: string,
  { platform, env }: Pick<ProgramHost, 'platform' | 'env'>,
): { program: string; args: string[] } {
  if (platform !== 'win32')
    return { program: platform === 'darwin' ? '/bin/zsh' : '/bin/sh', args: ['-c', command] };
  const argsFor = (script: string) => [
    ...['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-EncodedCommand'],
    // An encoded command cannot be changed by the quoting rules of the command line.
    Buffer.from(`${WINDOWS_OUTPUT_IN_UTF8}\n${script}`, 'utf16le').toString('base64'),
  ];
  const args = argsFor(command);
  return {
    program: windowsSystemProgram('WindowsPowerShell\\v1.0\\powershell.exe', env),
    args: args.join(' ').length > MOST_ARGUMENT_CHARACTERS ? argsFor(fromFile(command)) : args,
  };
}

/** Windows takes a command line of at most 32,767 characters. The rest is for the program's path. */
const MOST_ARGUMENT_CHARACTERS = 32_000;

/**
 * Returns a short script that reads a long command from a file, deletes the file and runs the command. PowerShell's
 * exit code only tells whether the last statement failed, which here is the one that runs the command. So the command
 * itself exits with 1 if it fails.
 */
function fromFile(command: string): string {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-command-'));
  const file = join(folder, 'command.txt');
  writeFileSync(file, `${command}\nif (-not $?) { exit 1 }`, { mode: 0o600 });
  const quoted = (path: string) => `'${path.replaceAll("'", "''")}'`;
  return [
    `$velmoraCommand = [IO.File]::ReadAllText(${quoted(file)})`,
    `Remove-Item -Recurse -LiteralPath ${quoted(folder)}`,
    '. ([ScriptBlock]::Create($velmoraCommand))',
  ].join('\n');
}

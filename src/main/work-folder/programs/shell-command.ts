import type { ProgramHost } from './program-host';
import { windowsSystemProgram } from './program-paths';

/**
 * Also for a file that a command writes with ">": PowerShell would make it UTF-16, which the agent reads as binary.
 * Progress reports are turned off, because they would come as XML on the error stream.
 */
const WINDOWS_OUTPUT_IN_UTF8 =
  "$ProgressPreference = 'SilentlyContinue'; " +
  "$PSDefaultParameterValues['Out-File:Encoding'] = 'utf8'; " +
  '$OutputEncoding = [Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false';

/** The program and arguments that run a command in the computer's shell. */
export function shellCommand(
  command: string,
  { platform, env }: Pick<ProgramHost, 'platform' | 'env'>,
): { program: string; args: string[] } {
  if (platform !== 'win32')
    return { program: platform === 'darwin' ? '/bin/zsh' : '/bin/sh', args: ['-c', command] };
  // No quoting of the command line can change an encoded command.
  const encoded = Buffer.from(`${WINDOWS_OUTPUT_IN_UTF8}\n${command}`, 'utf16le').toString('base64');
  return {
    program: windowsSystemProgram('WindowsPowerShell\\v1.0\\powershell.exe', env),
    args: ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-EncodedCommand', encoded],
  };
}

import { expect } from '@playwright/test';

/** What a build with these settings would give, without the minute that it takes. */
export function withSettings(script: string, settings: Record<string, unknown>): string {
  for (const [name, value] of Object.entries(settings)) {
    const setting = new RegExp(`(?<=[{,]${name}:)(\`[^\`]*\`|[\\w$]+)(?=[,}])`, 'g');
    expect(script.match(setting), `${name} in the built console`).toHaveLength(1);
    script = script.replace(setting, JSON.stringify(value));
  }
  return script;
}

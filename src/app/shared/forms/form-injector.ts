import { createEnvironmentInjector, EnvironmentInjector, type Injector } from '@angular/core';

/**
 * The frame and the record lists come without fields, so that they come fast. What they open with fields in it (a dialog:
 * `(await formInjector(injector)).get(MatDialog)`) gets what fields need from here.
 */
export async function formInjector(injector: Injector): Promise<Injector> {
  const { formProviders } = await import('./form-providers');
  return createEnvironmentInjector(formProviders, injector.get(EnvironmentInjector));
}

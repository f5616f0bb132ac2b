import { lazyDialog, preloadDialogs } from './dialogs';

it('after a failure, the other dialogs are preloaded on the next page', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const asked: string[] = [];
  for (const name of ['first', 'lost', 'third', 'last'])
    lazyDialog(() => {
      asked.push(name);
      return name === 'lost' ? Promise.reject(new Error('no connection')) : Promise.resolve({});
    });
  await preloadDialogs();
  expect(asked).toEqual(['first', 'lost']);
  await preloadDialogs();
  expect(asked).toEqual(['first', 'lost', 'third', 'last']);
});

import { TestBed } from '@angular/core/testing';

import { AppServerService } from '../core/app-server.service';
import { DoublePresses } from './double-presses';

it('drops the second click on a button whose request has no answer yet, but not where the guards are switched off', () => {
  const server = { submitCount: 0 };
  TestBed.configureTestingModule({ providers: [{ provide: AppServerService, useValue: server }] });
  TestBed.inject(DoublePresses);
  const clicksThatCount = (parent: string) => {
    document.body.innerHTML = `<div ${parent}><button>Pay</button></div>`;
    const button = document.querySelector('button')!;
    let count = 0;
    button.addEventListener('click', () => {
      count += 1;
      server.submitCount += 1;
    });
    const click = () => button.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 }));
    click();
    click();
    server.submitCount = 0;
    click();
    return count;
  };
  expect(clicksThatCount('')).toBe(2);
  expect(clicksThatCount('data-unguarded')).toBe(3);
});

import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** Emits when an administrator has changed labels in this console. Services that cache labels then load them again. */
@Injectable({ providedIn: 'root' })
export class LabelChanges extends Subject<void> {}

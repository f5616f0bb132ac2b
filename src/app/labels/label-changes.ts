import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** Tells that an administrator has changed labels in this console: whoever keeps something of them asks again. */
@Injectable({ providedIn: 'root' })
export class LabelChanges extends Subject<void> {}

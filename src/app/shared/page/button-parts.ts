import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';

/** Buttons with their icons and tooltips, for the template of a component: `imports: [buttonParts]`. */
export const buttonParts = [MatButton, MatIcon, MatIconButton, MatTooltip] as const;

import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { LoginService } from '../core/session/login.service';
import { TranslationService } from '../core/translation.service';

/**
 * Creates a function that translates a guest's text into the user's language. On an error, it shows the error and returns
 * undefined.
 */
export function injectTranslate() {
  const [login, notices, translation] = [inject(LoginService), inject(NoticeService), inject(TranslationService)];

  return async (text: string, sourceLanguage: string | null | undefined): Promise<string | undefined> => {
    const request = { sourceLanguage: sourceLanguage!, targetLanguage: login.user.languageCode, text };
    try {
      return (await firstValueFrom(translation.translateText(request), { defaultValue: undefined }))?.translated;
    } catch (failure) {
      notices.failed(failure);
      return undefined;
    }
  };
}

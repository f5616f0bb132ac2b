import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import { TranslationService } from '../core/translation.service';

/** Gives what puts a guest's text into the user's language; that gives nothing when it failed, which is then shown. */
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

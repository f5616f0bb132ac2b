import {
  type HttpErrorResponse,
  type HttpEvent,
  HttpContextToken,
  HttpEventType,
  type HttpInterceptorFn,
  HttpResponse,
} from '@angular/common/http';
import { inject } from '@angular/core';
import {
  catchError,
  filter,
  finalize,
  map,
  type Observable,
  retry,
  takeUntil,
  tap,
  throwError,
  timeout,
  timer,
} from 'rxjs';

import { isWithoutAnswer, NoAnswer } from '../notices/failure-text';
import { UploadProgress } from '../notices/upload-progress';
import { LoginService } from '../session/login.service';
import { ExpiredSignIn, isExpired } from './expired-sign-in';

interface AppServerCall {
  /** Unwraps the answer from the reply. Without it (for a file), reply and errors are passed on unchanged. */
  unwrap?: (reply: unknown) => unknown;
  /** Only for an idempotent request. After a lost answer, it is repeated while this returns true. */
  isWanted?: () => boolean;
}

/**
 * Switches the interceptors on for a request. Only `AppServerService` sets it. The requests of the sign-in, the push messages
 * and the guests' pages don't use the interceptors.
 */
export const appServerCall = new HttpContextToken<AppServerCall | undefined>(() => undefined);

/** The time limit in milliseconds. Most gateways use the same. For an upload, it counts from the last progress event. */
const timeLimit = 60_000;

/** Fails with `NoAnswer` if no answer comes in time. */
export const inTime = <T>() =>
  timeout<T, Observable<never>>({ each: timeLimit, with: () => throwError(() => new NoAnswer()) });

/** Handles an expired session, and drops replies that arrive after the user has signed out. */
const followSignIn: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(appServerCall)?.unwrap) return next(request);
  const [login, expired] = [inject(LoginService), inject(ExpiredSignIn)];
  const send = (): Observable<HttpEvent<unknown>> => {
    const { authToken } = login.user;
    return next(request).pipe(
      takeUntil(login.sessionEnded),
      catchError((failure: HttpErrorResponse) =>
        isExpired(failure)
          ? expired.recover(authToken, send, new HttpResponse<unknown>({ body: [] }))
          : throwError(() => failure),
      ),
    );
  };
  return send();
};

const unwrapReply: HttpInterceptorFn = (request, next) => {
  const { unwrap } = request.context.get(appServerCall) ?? {};
  if (!unwrap) return next(request);
  return next(request).pipe(
    map((event) => (event instanceof HttpResponse ? event.clone({ body: unwrap(event.body) }) : event)),
  );
};

const showUpload: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(appServerCall) || !(request.body instanceof FormData)) return next(request);
  const progress = inject(UploadProgress);
  return next(request.clone({ reportProgress: true })).pipe(
    tap((event) => {
      if (event.type === HttpEventType.UploadProgress) progress.set(event.loaded / (event.total || Infinity));
    }),
    finalize(() => progress.set(undefined)),
  );
};

/**
 * Repeats idempotent requests after a lost answer. A page needs a dozen answers, so on a bad line one would often be missing.
 */
const repeatIdempotent: HttpInterceptorFn = (request, next) => {
  const { isWanted } = request.context.get(appServerCall) ?? {};
  if (!isWanted) return next(request);
  return next(request).pipe(
    retry({
      delay: (failure, times) =>
        !isWithoutAnswer(failure) || !navigator.onLine || (times > 2 && isWanted())
          ? throwError(() => failure as unknown)
          : timer(times * 600).pipe(filter(isWanted)),
    }),
  );
};

const limitTime: HttpInterceptorFn = (request, next) =>
  request.context.get(appServerCall)?.unwrap ? next(request).pipe(inTime()) : next(request);

/** Adds the server's address and the user's credential. The request itself has only the path. */
const addressAsUser: HttpInterceptorFn = (request, next) => {
  if (!request.context.get(appServerCall)) return next(request);
  const { credential, user } = inject(LoginService);
  const url = (user.appServer ?? '') + request.url;
  return next(request.clone({ url, setHeaders: { Authorization: credential } }));
};

/** The first interceptor gets the request first and the reply last. */
export const appServerInterceptors = [
  followSignIn,
  unwrapReply,
  showUpload,
  repeatIdempotent,
  limitTime,
  addressAsUser,
];

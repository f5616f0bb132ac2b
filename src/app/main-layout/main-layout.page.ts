import { CdkTrapFocus, InputModalityDetector } from '@angular/cdk/a11y';
import { CdkScrollable } from '@angular/cdk/scrolling';
import { Location } from '@angular/common';
import {
  afterNextRender,
  Component,
  computed,
  inject,
  Injector,
  linkedSignal,
  signal,
  viewChild,
  type ElementRef,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';

import { environment } from '../../environments/environment';
import { Clock } from '../core/current/clock';
import { injectPageSettled } from '../core/current/page-settled';
import { NotifyService } from '../core/notices/notify.service';
import { AppServerService } from '../core/requests/app-server.service';
import { EventSocket } from '../core/requests/event-socket';
import { injectListening } from '../core/requests/keep-current';
import { LoginService } from '../core/session/login.service';
import { UserSecurityService } from '../core/user-security.service';
import { PostsService } from '../posts/posts.service';
import { shownDate } from '../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { Leaving } from '../shared/dialogs/may-leave';
import { buttonParts } from '../shared/page/button-parts';
import { IconsService } from '../shared/page/icons.service';
import { injectNarrowScreen } from '../shared/page/narrow-screen';
import { fields } from '../shared/page/tab-stops';
import { BadgeCountService } from './badges/badge-count.service';
import { keepFocus, leadInto, rowTo, startOf } from './focus-keeper';
import { ImportCheckService } from './import-check.service';
import { BottomBarComponent } from './navigation/bottom-bar.component';
import { CountComponent } from './navigation/count.component';
import { injectNavigation } from './navigation/navigation-state';
import { SideNavigationComponent } from './navigation/side-navigation.component';
import { NotifyContainerComponent } from './notifications/notify-container.component';
import { hasPush } from './push/push';
import { askBeforeSecondTry } from './second-try';
import { pathOf, visitOf } from './visit';
import { warmUpOtherAreas } from './warm-up';

const notificationsDialog = lazyDialog(() => import('./notifications/notifications.dialog'));
const userMenu = lazyDialog(() => import('./user-menu/user-menu.component'));

/** The frame around all areas, with the header and the navigation. */
@Component({
  selector: 'app-main-layout',
  imports: [
    BottomBarComponent,
    buttonParts,
    CdkScrollable,
    CdkTrapFocus,
    CountComponent,
    NotifyContainerComponent,
    RouterOutlet,
    SideNavigationComponent,
  ],
  templateUrl: './main-layout.page.html',
  styleUrls: ['./font.css', './main-layout.page.scss'],
})
export class MainLayoutComponent {
  readonly sections = injectNavigation();
  readonly #clock = inject(Clock);
  readonly #security = inject(UserSecurityService);
  readonly #injector = inject(Injector);
  readonly #dialogs = injectDialogs();
  readonly #input = inject(InputModalityDetector);
  readonly #location = inject(Location);
  readonly #router = inject(Router);
  readonly login = inject(LoginService);
  readonly badges = inject(BadgeCountService);
  readonly notify = inject(NotifyService);
  readonly posts = inject(PostsService);

  readonly newsMissing = toSignal(inject(AppServerService).newsMissing);
  readonly narrow = injectNarrowScreen();
  /**
   * Whether the navigation is open. On wide screens it is beside the page, on narrow ones it covers the page and is closed at
   * first.
   */
  readonly drawerOpen = linkedSignal(() => !this.narrow());
  readonly covered = computed(() => this.narrow() && this.drawerOpen());
  /** Whether the customer's logo is shown. Without a logo, the customer's name is shown. */
  readonly logoState = signal<'shown' | 'none' | undefined>(this.login.user.logoURL ? undefined : 'none');
  readonly logo = environment.fileStorageUrl + this.login.user.logoURL;
  /** The path of the shown page. When it changes, a visit is reported to the server. */
  readonly path = signal('');
  readonly today = computed(() => shownDate(this.#clock.today(), 'namedDay'));
  readonly content = viewChild.required<ElementRef<HTMLElement>>('page');
  readonly drawer = viewChild.required<ElementRef<HTMLElement>>('drawer');

  constructor() {
    inject(IconsService);
    keepFocus(() => this.content().nativeElement);
    const imports = inject(ImportCheckService);
    injectPageSettled()
      .pipe(takeUntilDestroyed())
      .subscribe(() => imports.checkImports());
    this.#clock.newDay.pipe(takeUntilDestroyed()).subscribe(() => void this.login.deleteOldDrafts());
    injectListening()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.badges.initialBadges());
    askBeforeSecondTry();
    inject(Leaving);
    // Messages of guests and changed records are announced on all pages, so their code is loaded when the first event arrives.
    const announce = async () => {
      const { GuestChatService } = await import('../records/guest-chat.service');
      this.#injector.get(GuestChatService);
    };
    inject(EventSocket).keepFor(['message', 'sendUpdatedGuestIds', 'sendGuestDetails'], announce);
    warmUpOtherAreas(announce);
    if (hasPush()) void this.#registerForPush();
    this.#router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.#arrived(event.urlAfterRedirects);
    });
  }

  openOverPage(): void {
    this.drawerOpen.set(true);
    afterNextRender(() => this.drawer().nativeElement.focus(), { injector: this.#injector });
  }

  closeSidenav(): void {
    if (this.narrow()) this.drawerOpen.set(false);
  }

  backClicked(): void {
    this.#location.back();
  }

  showNotifications(click: Event): void {
    void this.#dialogs.popover(click, notificationsDialog);
  }

  openAccount(click: Event): void {
    void this.#dialogs.popover(click, userMenu);
  }

  buildSecurityLog(address: string): void {
    const path = pathOf(address);
    if (path === this.path()) return;
    this.path.set(path);
    const visit = visitOf(path);
    if (visit) this.#security.saveUserTracking(visit);
  }

  async #registerForPush(): Promise<void> {
    const { PushNotificationService } = await import('./push/push-notification.service');
    await this.#injector.get(PushNotificationService).getToken();
  }

  /**
   * Scrolls a new page to the top and moves the focus into it. It does nothing if the page has set the focus itself, or if a
   * dialog or the navigation covers it.
   */
  #turnToPage(leftBehind: string): void {
    const page = this.content().nativeElement;
    const { activeElement } = page.ownerDocument;
    // On touch screens, the focus doesn't move to a field, because it would open the keyboard.
    const isToFill = !leftBehind && this.path().endsWith('/new') && this.#input.mostRecentModality !== 'touch';
    // The focus may be on a parent of the page, such as the panel of a tab, if the button that opened the page no longer exists.
    const hasFocus = activeElement?.closest(isToFill ? `main :is(${fields})` : 'main *');
    if (hasFocus && !hasFocus.matches('[role=tabpanel]')) return;
    page.parentElement!.scrollTop = 0;
    if (this.covered() || activeElement?.closest('[role=dialog]')) return;
    if (leftBehind) leadInto(page, () => rowTo(page, leftBehind), this.#injector);
    else if (isToFill) leadInto(page, () => startOf(page), this.#injector);
    else page.focus({ preventScroll: true });
  }

  #arrived(address: string): void {
    const before = this.path();
    const { trigger, extras } = this.#router.currentNavigation() ?? {};
    const isBack = trigger === 'popstate' || extras?.state?.['back'];
    if (pathOf(address) !== before)
      afterNextRender(() => this.#turnToPage(isBack ? before : ''), { injector: this.#injector });
    this.buildSecurityLog(address);
  }
}

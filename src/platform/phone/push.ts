// Push messages. In a browser they come as the window's event "push", so that what they open can be tried there too.
import type { AppPlugin } from '@capacitor/app';
import type { PushNotificationSchema, PushNotificationsPlugin } from '@capacitor/push-notifications';
import { type Bridge, pluginOf, reasonOf } from './bridge';
import type { Device, Push, PushEvents, PushNotification } from './contract';

/**
 * Hands push messages to one set of handlers, from the plug-in's events or from the window's.
 * start() stores the handlers before it listens or asks for permission, so an event finds them in
 * place. The listeners are attached once and look up the stored handlers at each event, so a later
 * start() replaces the handlers without doubling the messages.
 */
const textOf = (value: unknown): string => `${value ?? ''}`;

/**
 * The message's own title and body go first, those in its data fill the gaps. Fields become text:
 * a listID of 7 gives '7', a missing one ''.
 */
function toNotification({ title, body, data }: Partial<PushNotificationSchema>, foreground: boolean, coldstart: boolean): PushNotification {
  const extra = (data ?? {}) as Record<string, unknown>;
  return {
    message: textOf(body ?? extra.message),
    title: textOf(title ?? extra.title),
    additionalData: { foreground, coldstart },
    listID: textOf(extra.listID),
    flowpath: textOf(extra.flowpath),
  };
}

export function createPush(bridge: Bridge | undefined, device: Device): Push {
  const plugin = pluginOf<PushNotificationsPlugin>(bridge, 'PushNotifications');
  // Set by the first pause and not reset, so a tapped message counts as a cold start just until
  // then. Listening begins here, so that pauses before start() count too.
  let wasAway = false;
  pluginOf<AppPlugin>(bridge, 'App')?.addListener('pause', () => {
    wasAway = true;
  });
  let heard: PushEvents | undefined;
  const fail = (error: unknown): void => heard?.error({ message: reasonOf(error) });
  const listen = (): void => {
    if (!plugin) {
      window.addEventListener('push', (event) => heard?.notification((event as CustomEvent<PushNotification>).detail));
      return;
    }
    plugin.addListener('registration', ({ value }) => heard?.registration({ registrationId: value }));
    plugin.addListener('registrationError', ({ error }) => fail(error));
    plugin.addListener('pushNotificationReceived', (one) => heard?.notification(toNotification(one, true, false)));
    plugin.addListener('pushNotificationActionPerformed', (one) => heard?.notification(toNotification(one.notification, false, !wasAway)));
  };
  return {
    start(events) {
      if (bridge && !plugin) return; // an app that was packed without push messages
      const isFirst = !heard;
      heard = events;
      if (isFirst) listen();
      // Without a plug-in the device's identifier serves as registration at once, so the device
      // should be loaded before start().
      if (plugin)
        plugin
          .requestPermissions()
          .then(({ receive }) => (receive === 'granted' ? plugin.register() : undefined))
          .catch(fail);
      else events.registration({ registrationId: device.uuid });
    },
  };
}

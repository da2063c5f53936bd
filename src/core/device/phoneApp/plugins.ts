/** The phone shell's services, loaded inside the phone app only. */
export async function loadPhonePlugins() {
  const [{ App: app }, { Device: device }, { Preferences: preferences }, { PushNotifications: push }] =
    await Promise.all([
      import('@capacitor/app'),
      import('@capacitor/device'),
      import('@capacitor/preferences'),
      import('@capacitor/push-notifications'),
    ])
  return { app, device, preferences, push }
}
export type PhonePlugins = Awaited<ReturnType<typeof loadPhonePlugins>>

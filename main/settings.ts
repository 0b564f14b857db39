// Values that differ between installations of the maker, overridable by the environment. The page has its own.

const UPDATE_KEY = `-----BEGIN PUBLIC KEY-----
MCowBQYDK2VwAyEATElTAgj+jgbgkAhfpAvZp0huFti3U8T5EFHQBadeFTQ=
-----END PUBLIC KEY-----
`;

const fromEnvironment = (name: string, builtIn: string): string => process.env[name] || builtIn;

export const settings = {
  /** Origin of the server that offers updates. */
  get updateBase() {
    return fromEnvironment('TESVO_UPDATE_BASE', 'https://updates.tesvo.example');
  },
  /** Ed25519 public key, in PEM form, whose private half signs the update manifests. Every release is built with it. */
  updateKey: UPDATE_KEY,
  /** Takes its place in an unpackaged build, to try updates that nobody has published. */
  get trialUpdateKey() {
    return fromEnvironment('TESVO_UPDATE_KEY', '');
  },
  /** Installer target of an unpackaged build, to try updates of another platform. */
  get updateTarget() {
    return fromEnvironment('TESVO_UPDATE_TARGET', '');
  },
  /** The same in every installation that shares a team database, since each user's sign-in password comes from it. */
  get sharedPasswordSalt() {
    return fromEnvironment('TESVO_SHARED_PASSWORD_SALT', 'tesvo-shared-pw-v1');
  },
  get windowsAppId() {
    return fromEnvironment('TESVO_WINDOWS_APP_ID', 'example.tesvo.desktop');
  },
  /** Where an unpackaged build finds its page while it is being developed. */
  get pageAddress() {
    return fromEnvironment('TESVO_PAGE_ADDRESS', '');
  },
  /** Answers for all model vendors in an unpackaged build, so that nothing leaves the machine. */
  get vendorBase() {
    return fromEnvironment('TESVO_VENDOR_BASE', '');
  },
  /** Where a checkout's demonstration model answers. */
  get demoModel() {
    return fromEnvironment('TESVO_DEMO_MODEL', '');
  },
  /** The user's e-mail address, in place of the one in "identity.json". */
  get userEmail() {
    return fromEnvironment('TESVO_USER_EMAIL', '');
  },
};

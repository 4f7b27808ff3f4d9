/** Where QuartzMill Cloud answers, unless the environment names another address. */
export const CLOUD_ADDRESS = 'https://cloud.quartzmill.example'

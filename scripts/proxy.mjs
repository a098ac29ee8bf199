// "ng serve" asks the business server for all that is not part of the client.
const target = `http://127.0.0.1:${process.env.ZORVIK_PORT ?? 4000}`;

export default { '/api': { target, changeOrigin: true }, '/Files': { target, changeOrigin: true } };

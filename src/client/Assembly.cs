namespace VQ;
